// How Node runs the built desk.
import path from 'node:path';

export const deskMain = path.resolve(import.meta.dirname, '../dist-main/main.js');

// What the main process reads and passes on is forgotten at once: half of Node's usual nursery does, and keeps it smaller.
export const deskArguments = ['--enable-source-maps', '--max-semi-space-size=8', deskMain];
