/** Opens an address with the program that the operating system has for it. */
import { spawn } from 'node:child_process';
import type { CommandLine } from './run-command';

/** Where the opener lasts as long as the program it started, silence means that it went well. */
const SILENCE_IS_SUCCESS_MS = 3000;

export function openCommand(address: string, platform: NodeJS.Platform): CommandLine {
  const { href } = new URL(address);
  if (platform === 'win32') return { file: 'rundll32.exe', args: ['url.dll,FileProtocolHandler', href] };
  return { file: platform === 'darwin' ? 'open' : 'xdg-open', args: [href] };
}

export function openExternal(address: string): Promise<void> {
  const { file, args } = openCommand(address, process.platform);
  return new Promise((resolve, reject) => {
    // Detached: what it opened outlives this program.
    const child = spawn(file, args, { detached: true, stdio: 'ignore' });
    child.unref();
    child.once('error', reject);
    child.once('exit', (code) =>
      code === 0 ? resolve() : reject(new Error(`No program of this computer opened the address (${file}: ${code})`)),
    );
    setTimeout(resolve, SILENCE_IS_SUCCESS_MS).unref();
  });
}
