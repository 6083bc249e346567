// Loads a source file through Vite, so that it can import the program's TypeScript like any other module.
import path from 'node:path';
import { runnerImport } from 'vite';

const root = path.resolve(import.meta.dirname, '..');
const alias = { '@main': path.join(root, 'main'), '@': path.join(root, 'src') };

/** @param {string} file relative to the project's root @returns {Promise<unknown>} its exports */
export async function importSource(file) {
  const options = { root, configFile: /** @type {const} */ (false), resolve: { alias } };
  return (await runnerImport(path.resolve(root, file), { ...options, logLevel: 'error' })).module;
}
