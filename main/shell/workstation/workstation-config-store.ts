/** This computer's identity and printing settings, kept in "workstation.json". */
import { randomUUID } from 'node:crypto';
import path from 'node:path';
import type { WorkstationConfig } from '@main/bridge/types/workstation.types';
import type { ShellApp } from '../../../platform/port';
import { readJsonWithBackup, writeFileAtomic } from '../files/durable-file';
import { createSettingsStore } from '../files/settings-store';

const WORKSTATION_LOG_TAG = '[Workstation]';

export interface WorkstationConfigStore {
  getConfig(): Promise<WorkstationConfig>;
  updateConfig(updates: Partial<WorkstationConfig>): Promise<WorkstationConfig>;
  updateWorkstationName(name: string): Promise<WorkstationConfig>;
}

/** Any text is a name, also an empty one: only what is missing tells a damaged file. */
function parseWorkstationConfig(text: string): WorkstationConfig | null {
  // Text that isn't JSON throws here; null stands for JSON that parsed but lacks an id or a name.
  const config = JSON.parse(text) as WorkstationConfig | null;
  // '{"workstationId":"x"}' gives null because the name is missing, while a name of '' passes,
  // since its type is checked and not its length. An empty id counts as missing.
  return config?.workstationId && typeof config.workstationName === 'string' ? config : null;
}

/**
 * The name ends in the last four base-36 digits of the time in milliseconds. They repeat after
 * 36^4 ms, about 28 minutes, so the name is a label and the UUID is the identity.
 */
function createDefaultConfig(): WorkstationConfig {
  console.log(`${WORKSTATION_LOG_TAG} Creating new workstation config...`);
  const now = new Date();
  return {
    workstationId: randomUUID(),
    workstationName: `Terminal-${now.getTime().toString(36).slice(-4).toUpperCase()}`,
    printerName: null,
    autoPrintTicket: false,
    createdAt: now.toISOString(),
    updatedAt: now.toISOString(),
  };
}

export function createWorkstationConfigStore(app: Pick<ShellApp, 'userDataPath'>): WorkstationConfigStore {
  const store = createSettingsStore<WorkstationConfig>({
    label: WORKSTATION_LOG_TAG,
    // A function, so userDataPath is read when the path is needed and not when the store is
    // created.
    path: () => path.join(app.userDataPath, 'workstation.json'),
    async read(file) {
      const { value } = await readJsonWithBackup(file, parseWorkstationConfig, { label: WORKSTATION_LOG_TAG });
      if (value) console.log(`${WORKSTATION_LOG_TAG} Config loaded: ${value.workstationName} (${value.workstationId})`);
      return value;
    },
    async write(file, config) {
      try {
        // The backup is the copy that a later read falls back on when the file itself is damaged.
        await writeFileAtomic(file, JSON.stringify(config, null, 2), { backup: true, label: WORKSTATION_LOG_TAG });
      } catch (error) {
        console.error(`${WORKSTATION_LOG_TAG} Error saving config:`, error);
        // Has to throw: if the error ended here, a change that never reached the disk would look
        // saved. The caller gets this fixed text, and the original error stays in the log and in
        // cause.
        throw new Error('Failed to save workstation config', { cause: error });
      }
      console.log(`${WORKSTATION_LOG_TAG} Config saved: ${config.workstationName}`);
    },
    initial: createDefaultConfig,
  });

  // Merges inside store.update, so that each change builds on the current settings and two sent
  // together both stay. The order of the fields matters: updates override current, and the fields
  // after them override updates, so an id or a creation date sent by a window is ignored.
  const updateConfig: WorkstationConfigStore['updateConfig'] = (updates) =>
    store.update((current) => ({
      ...current,
      ...updates,
      // Without a name the file would be taken for a damaged one, and the computer would lose its identity.
      workstationName: typeof updates.workstationName === 'string' ? updates.workstationName : current.workstationName,
      workstationId: current.workstationId,
      createdAt: current.createdAt,
      updatedAt: new Date().toISOString(),
    }));

  return {
    getConfig: () => store.get(),
    updateConfig,
    async updateWorkstationName(name) {
      // '  Recepción ' is stored as 'Recepción', and '  ' becomes empty and is refused before
      // anything is written. updateConfig itself does neither.
      const trimmed = name.trim();
      if (!trimmed) throw new Error('Workstation name cannot be empty');
      return updateConfig({ workstationName: trimmed });
    },
  };
}
