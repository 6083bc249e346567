// Runs headless-desk.ts as the tests run their own files: straight from the sources.
import path from 'node:path';
import { runnerImport } from 'vite';

const root = path.resolve(import.meta.dirname, '../..');
await runnerImport(path.join(import.meta.dirname, 'headless-desk.ts'), {
  configFile: false,
  logLevel: 'error',
  resolve: { alias: { '@main': path.join(root, 'main'), '@': path.join(root, 'src') } },
});
