/** Opens an address with the program that the operating system has for it. */
import { runCommand, type CommandLine } from './run-command';

const LIMIT_MS = 15_000;

export function openCommand(address: string, platform: NodeJS.Platform): CommandLine {
  const { href } = new URL(address);
  if (platform === 'win32') return { file: 'rundll32.exe', args: ['url.dll,FileProtocolHandler', href] };
  return { file: platform === 'darwin' ? 'open' : 'xdg-open', args: [href] };
}

export async function openExternal(address: string): Promise<void> {
  const { code } = await runCommand(openCommand(address, process.platform), LIMIT_MS);
  if (code !== 0) throw new Error(`No program of this computer opened the address (${code ?? 'none answered'})`);
}
