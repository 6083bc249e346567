/** Runs one of the operating system's own tools and collects what it says. */
import { spawn } from 'node:child_process';

export interface CommandLine {
  file: string;
  args: readonly string[];
}

export interface CommandAnswer {
  /** Null when the tool is missing or took too long. */
  code: number | null;
  output: string;
  /** It wrote to its error output. */
  complained: boolean;
}

export function runCommand({ file, args }: CommandLine, limitMs: number, input = ''): Promise<CommandAnswer> {
  return new Promise((resolve) => {
    const child = spawn(file, args, {
      stdio: ['pipe', 'pipe', 'pipe'],
      windowsHide: true,
      timeout: limitMs,
      // Tools are read by their words: these must not change with the user's language.
      env: { ...process.env, LC_ALL: 'C.UTF-8' },
    });
    const pieces: Buffer[] = [];
    child.stdout.on('data', (chunk: Buffer) => pieces.push(chunk));
    let complained = false;
    child.stderr.on('data', () => (complained = true));
    child.once('error', () => resolve({ code: null, output: '', complained }));
    child.once('close', (code) => resolve({ code, output: Buffer.concat(pieces).toString('utf8'), complained }));
    // A tool that ends without reading its input is judged by its exit code.
    child.stdin.on('error', () => {}).end(input);
  });
}

/** A PowerShell script as a command line; the text goes encoded, so nothing in it meets a quoting rule. */
export function powerShell(script: string): CommandLine {
  const whole = `$ErrorActionPreference = 'Stop'; [Console]::OutputEncoding = [Text.Encoding]::UTF8; ${script}`;
  return {
    file: 'powershell.exe',
    args: ['-NoProfile', '-NonInteractive', '-EncodedCommand', Buffer.from(whole, 'utf16le').toString('base64')],
  };
}
