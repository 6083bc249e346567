/** Runs the network repairs that need administrator rights, each behind a prompt of its own. */
import { randomUUID } from 'node:crypto';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { errorText } from '@main/bridge/envelope';
import type { ElevationResult } from '@main/bridge/types/system.types';
import type { BackgroundService } from '@main/shell/background-services';
import type { AccessContext } from '../access/access-context';
import { buildArgs, parseResult, validate, type ElevationParams } from './elevated-actions';
import { runAsAdminCommand } from './elevation-command.util';

/** A temporary address that may still be on an adapter. It outlives the program, so that the next start removes it. */
interface PendingTempIpMarker {
  interfaceAlias: string;
  ip: string;
  wasDhcp: boolean;
  since: string;
}

export interface ElevationService {
  /**
   * Waits for as long as the prompt stays open. Rejects only for an action or a parameter that isn't allowed; every
   * other failure, a declined prompt too, is a result.
   */
  run(action: string, params?: ElevationParams): Promise<ElevationResult>;
  markPendingTempIp(marker: Omit<PendingTempIpMarker, 'since'>): Promise<void>;
  getPendingTempIp(): Promise<PendingTempIpMarker | null>;
  clearPendingTempIp(): Promise<void>;
  /** Null when there was nothing to repair. The marker stays unless the address was removed. */
  recoverPendingTempIp(): Promise<ElevationResult | null>;
}

/** Windows words a declined prompt in the user's language; 1223 is its code. */
const DECLINED = /cancel|1223/i;

const failed = (action: string, message: string): ElevationResult => ({
  ok: false,
  action,
  message,
  wasDhcp: false,
  removed: [],
});

const removeQuietly = (file: string) => rm(file, { force: true }).catch(() => {});

export function createElevationService({ app, host, clock, auditLog }: AccessContext): ElevationService {
  const folder = () => path.join(app.userDataPath, 'elevation');
  const pendingFile = () => path.join(folder(), 'pending-temp-ip.json');
  const scriptPath = () => path.join(app.resourcesPath, 'scripts', 'elevated-actions.ps1');

  /** The script's exit code. */
  async function spawnElevated(args: string[]): Promise<number> {
    const wrapper = await host.run('powershell.exe', ['-NoProfile', '-Command', runAsAdminCommand(args)]);
    if (wrapper.error !== undefined) throw new Error(wrapper.error);
    if (DECLINED.test(wrapper.stderr)) throw new Error(wrapper.stderr.trim());
    return wrapper.code ?? -1;
  }

  const service: ElevationService = {
    async run(action, params = {}) {
      validate(action, params);
      // An elevated process shares no output with the one that started it, so it answers in a file.
      const resultFile = path.join(folder(), `${randomUUID()}.json`);
      try {
        await mkdir(folder(), { recursive: true });
        auditLog('ELEVATION_RUN_START', { action, params });
        const exitCode = await spawnElevated(buildArgs(scriptPath(), action, resultFile, params));
        const result = await readFile(resultFile, 'utf8')
          .then((text) => parseResult(action, text))
          .catch(() => null);
        if (!result) return failed(action, `Acción elevada terminó sin resultado (exit ${exitCode})`);
        auditLog('ELEVATION_RUN_RESULT', { action, ok: result.ok, message: result.message });
        return result;
      } catch (caught) {
        const error = errorText(caught);
        const cancelled = DECLINED.test(error);
        auditLog('ELEVATION_RUN_ERROR', { action, cancelled, error });
        return { ...failed(action, cancelled ? 'Elevación cancelada por el usuario' : error), cancelled };
      } finally {
        await removeQuietly(resultFile);
      }
    },

    async markPendingTempIp(marker) {
      const text = JSON.stringify({ ...marker, since: new Date(clock.now()).toISOString() });
      await mkdir(folder(), { recursive: true })
        .then(() => writeFile(pendingFile(), text))
        .catch(() => {});
    },

    getPendingTempIp: () =>
      readFile(pendingFile(), 'utf8')
        .then((text) => JSON.parse(text) as PendingTempIpMarker)
        .then((marker) => (marker.interfaceAlias ? marker : null))
        .catch(() => null),

    clearPendingTempIp: () => removeQuietly(pendingFile()),

    async recoverPendingTempIp() {
      const marker = await service.getPendingTempIp();
      if (!marker?.ip) {
        await service.clearPendingTempIp();
        return null;
      }
      auditLog('ELEVATION_RECOVER_TEMP_IP', marker);
      const { interfaceAlias, ip, wasDhcp } = marker;
      const result = await service.run('remove-temp-ip', { interfaceAlias, ip, restoreDhcp: wasDhcp });
      if (result.ok) await service.clearPendingTempIp();
      return result;
    },
  };
  return service;
}

/** A step of the start-up, before the event listener, which therefore waits for the answer to the prompt. */
export const tempIpRecovery = (elevation: Pick<ElevationService, 'recoverPendingTempIp'>): BackgroundService => ({
  name: 'temporary address repair',
  async start() {
    try {
      const result = await elevation.recoverPendingTempIp();
      if (result) console.log(`[Main] IP temporal pendiente reparada: ok=${result.ok} ${result.message}`);
    } catch (error) {
      console.error('[Main] Error reparando IP temporal pendiente:', error);
    }
  },
  stop() {},
});
