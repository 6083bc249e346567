// How Node runs the built desk.
import path from 'node:path';

export const deskMain = path.resolve(import.meta.dirname, '../dist-main/main.js');

// The main process's objects are short-lived: half of Node's usual young generation is enough, and saves memory.
export const nodeOptions = ['--max-semi-space-size=8', '--use-system-ca'];

export const deskArguments = [...nodeOptions, deskMain];
