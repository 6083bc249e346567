// npm runs this before the other scripts, with whichever Node the computer has. Even Node 12 must understand this file, so
// whatever needs a newer one is only imported after the check.
const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
if (major > 20 || (major === 20 && minor >= 19)) void import('./prepare-computer.mjs');
else {
  console.error(`Node 20.19 or newer is needed; this is Node ${process.versions.node}.`);
  process.exitCode = 1;
}
