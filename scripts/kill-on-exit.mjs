// Keeps a child process from outliving a script that crashes or is interrupted.

/** @param {import('node:child_process').ChildProcess} child */
export function killOnExit(child) {
  const kill = () => void child.kill();
  process.once('exit', kill);
  child.once('exit', () => process.off('exit', kill));
}
