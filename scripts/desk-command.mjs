// How Node runs the built desk.
import path from 'node:path';

export const deskMain = path.resolve(import.meta.dirname, '../dist-main/main.js');

// What the main process reads and passes on is forgotten at once: a small nursery keeps it 20 MB smaller, no slower.
export const deskArguments = ['--enable-source-maps', '--max-semi-space-size=2', deskMain];
