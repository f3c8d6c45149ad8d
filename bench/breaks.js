// Breaks the sending and downloading of documents off at 200 places, and checks that nothing is lost or doubled: npm run breaks
import { createServer } from 'vite';

const server = await createServer({ server: { middlewareMode: true, hmr: false, ws: false }, appType: 'custom', logLevel: 'warn', optimizeDeps: { noDiscovery: true } });
try {
  const { breakOff } = await server.ssrLoadModule('/bench/breaks.ts');
  await breakOff(Number(process.argv[2] ?? 200));
} finally {
  await server.close();
}
process.exit();
