// Ends the desk or the gym's service. Both close in order when their channel to the process that started them closes; a
// signal would do that too, except on Windows, where it ends a process at once.
const LIMIT_MS = 10_000;

/** @param {import('node:child_process').ChildProcess} child @param {Promise<unknown>} ended */
export async function endProgram(child, ended) {
  if (child.connected) child.disconnect();
  const timer = setTimeout(() => child.kill('SIGKILL'), LIMIT_MS);
  await ended;
  clearTimeout(timer);
}
