// The entry of the app.
import '#database/connect.ts'; // its worker opens the database while the rest of the app is still being read

void import('./start/launch.ts');
