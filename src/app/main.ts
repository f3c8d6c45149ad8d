// The entry of the app.
import '#database/connect.ts'; // the worker opens the database while the rest of the app is still loading

void import('./start/launch.ts');
