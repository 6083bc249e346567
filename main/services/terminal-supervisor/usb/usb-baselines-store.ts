/** The USB path on which each terminal's adapter last worked well. */
import path from 'node:path';
import { isJsonObject } from '@/common/text/json-values';
import type { UsbHop } from '@main/bridge/types/terminal-status.types';
import { readJsonWithBackup, writeFileAtomic } from '@main/shell/files/durable-file';
import { createSettingsStore } from '@main/shell/files/settings-store';
import type { AccessContext } from '../../access/access-context';
import { readHop } from './usb-path';

export const USB_BASELINES_FILE = 'terminal-usb-baselines.json';
const LABEL = '[UsbBaselinesStore]';

export interface UsbBaseline {
  recordedAt: string;
  terminalIp: string;
  /**
   * Lets `destinoDelCamino` try this adapter first while it has a link.
   */
  nicAlias: string;
  /**
   * Runs from the adapter up towards the controller. The adapter's model is taken from it when no
   * present adapter fits the terminal.
   */
  hops: UsbHop[];
}

interface BaselinesFile {
  version: 1;
  terminales: Record<string, UsbBaseline>;
}

/** Both fail while the file exists but can't be read: a save would erase the other terminals' paths. */
export interface UsbBaselinesStore {
  get(deviceId: string): Promise<UsbBaseline | null>;
  save(deviceId: string, baseline: UsbBaseline): Promise<void>;
}

/**
 * A null entry fails at the first check, since its fields read as undefined. Every hop must also
 * be one that `readHop` accepts.
 */
const isBaseline = (entry: Partial<UsbBaseline> | null) =>
  [entry?.recordedAt, entry?.terminalIp, entry?.nicAlias].every((field) => typeof field === 'string') &&
  Array.isArray(entry?.hops) &&
  entry.hops.every(readHop);

/**
 * One bad entry rejects the whole file, so no caller receives a partly valid set of baselines.
 */
function parseBaselines(text: string): BaselinesFile | null {
  const { version, terminales } = JSON.parse(text) as BaselinesFile;
  return version === 1 && isJsonObject(terminales) && Object.values(terminales).every(isBaseline)
    ? { version, terminales }
    : null;
}

export function createUsbBaselinesStore({ app, auditLog }: Pick<AccessContext, 'app' | 'auditLog'>): UsbBaselinesStore {
  // Builds a new object on each call, so no two users share the same `terminales`.
  const initial = (): BaselinesFile => ({ version: 1, terminales: {} });
  const store = createSettingsStore<BaselinesFile>({
    label: LABEL,
    path: () => path.join(app.userDataPath, USB_BASELINES_FILE),
    async read(file) {
      // `corrupt` is set apart from `value`, so the damage is audited even when there is a value
      // to return. The log keeps at most 2000 characters of the damaged text.
      const { value, corrupt } = await readJsonWithBackup(file, parseBaselines, { label: LABEL });
      if (corrupt)
        auditLog('TERMINAL_USB_BASELINE_FILE_CORRUPT', {
          apartadoEn: corrupt.quarantinedAt,
          contenido: corrupt.raw.slice(0, 2000),
        });
      // Never null, so that no file is written before there is a path to keep.
      return value ?? initial();
    },
    write: (file, content) => writeFileAtomic(file, JSON.stringify(content, null, 2), { backup: true, label: LABEL }),
    initial,
  });

  return {
    // Null means that no path has been saved for this terminal; a file that can't be read rejects
    // instead.
    get: async (deviceId) => (await store.get()).terminales[deviceId] ?? null,
    async save(deviceId, baseline) {
      // Builds on the content that `update` hands over, not on an earlier `get`. With t1 stored,
      // saving t2 keeps both, and saving t1 again replaces only its own entry.
      await store.update(({ terminales }) => ({ version: 1, terminales: { ...terminales, [deviceId]: baseline } }));
    },
  };
}
