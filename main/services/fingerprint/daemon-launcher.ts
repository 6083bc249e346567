/** Starts the reader's daemon as a child process: the installed executable, or its script in development. */
import { existsSync } from 'node:fs';
import path from 'node:path';
import type { ProgramListeners, RunningProgram } from '../../../platform/host/host';
import type { AccessContext } from '../access/access-context';
import { DAEMON_PORT } from './daemon-api';

/**
 * `cwd` is set only for the installed executable, which is run from its own folder.
 */
export interface DaemonCommand {
  file: string;
  args: string[];
  cwd?: string;
}

/**
 * Tried in this order; the first that exits with code 0 is taken.
 */
const PYTHON_COMMANDS = ['py', 'python'];
const TOOL_TIMEOUT_MS = 10_000;

export function createDaemonLauncher(context: Pick<AccessContext, 'app' | 'host' | 'auditLog' | 'broadcastToWindows'>) {
  const { app, host, auditLog, broadcastToWindows } = context;
  const isDev = !app.isPackaged;
  const folder = path.join(app.resourcesPath, 'hikvision-fingerprint');
  const scriptPath = path.join(folder, 'app.py');
  const executablePath = path.join(folder, 'fingerprint-service.exe');
  // Only a success is remembered, so after a failed search the next start looks again, and Python
  // installed in the meantime is found.
  let detectedPython: string | null = null;
  auditLog('FINGERPRINT_SERVICE_INITIALIZED', { isDev, scriptPath, executablePath, port: DAEMON_PORT });

  // Asks each command for its version, one after the other. When none answers, the operator gets a
  // toast with the same message that the error carries to the caller.
  async function detectPython(executableExists: boolean): Promise<string> {
    for (const command of PYTHON_COMMANDS) {
      // A command that can't be started or doesn't finish has no exit code 0 either, so it is
      // passed over in the same way.
      if ((await host.run(command, ['--version'], { timeoutMs: TOOL_TIMEOUT_MS })).code !== 0) continue;
      auditLog('FINGERPRINT_PYTHON_DETECTED', { command });
      return command;
    }
    auditLog('FINGERPRINT_PYTHON_NOT_FOUND', { platform: host.os, attemptedCommands: PYTHON_COMMANDS });
    // With the executable in place, advice to install Python would mislead, so the message stays
    // general.
    const message = executableExists
      ? 'Error al ejecutar el servicio de huellas'
      : 'Python no está disponible. Instale Python 3.x para usar el lector de huellas.';
    broadcastToWindows('notifications:show-toast', { type: 'error', message });
    throw new Error(message);
  }

  return {
    /** Rejects when there is nothing to run the daemon with. */
    async chooseCommand(retryCount: number): Promise<DaemonCommand> {
      // Nobody at a computer without a reader should be told at each start to install Python.
      if (!existsSync(folder)) throw new Error('El servicio de huellas no está instalado en este equipo.');
      const executableExists = existsSync(executablePath);
      // In development the script is used even when the executable exists. An installed program
      // without the executable falls back to the script too.
      const useExecutable = !isDev && executableExists;
      // Gathered before the search, so the first start by script reports the default 'python'
      // here; the command found is in `FINGERPRINT_PYTHON_DETECTED`.
      const facts = { isDev, executableExists, pythonPath: detectedPython ?? 'python' };
      auditLog('FINGERPRINT_SERVICE_STARTING', { ...facts, scriptPath, executablePath, useExecutable, retryCount });
      if (useExecutable) {
        auditLog('FINGERPRINT_USING_EXECUTABLE', { exePath: executablePath });
        return { file: executablePath, args: [], cwd: folder };
      }
      auditLog('FINGERPRINT_USING_PYTHON', facts);
      // Must come after the choice of the executable: a computer that has it needs no Python and
      // shouldn't see the toast about it.
      detectedPython ??= await detectPython(executableExists);
      return { file: detectedPython, args: [scriptPath] };
    },

    // `onOutput` is left out of the caller's listeners because it is set here, to send the
    // daemon's output to the console.
    launch: ({ file, args, cwd }: DaemonCommand, listeners: Omit<ProgramListeners, 'onOutput'>) =>
      host.launch(file, args, { ...listeners, cwd, onOutput: (text) => console.log(`[Fingerprint Python] ${text}`) }),

    /** On Windows the whole tree, since the process that was started is only the daemon's launcher. */
    async kill(child: RunningProgram): Promise<void> {
      // `taskkill` needs `/t` to reach the children and `/f` to force the end. The promise settles
      // when that command has run, whatever its exit code.
      if (host.os !== 'win32') child.terminate();
      else await host.run('taskkill', ['/pid', String(child.pid), '/f', '/t'], { timeoutMs: TOOL_TIMEOUT_MS });
    },
  };
}
