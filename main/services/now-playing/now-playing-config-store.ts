/** What this computer shows of its music, kept in "now-playing.json". */
import path from 'node:path';
import type { NowPlayingConfig } from '@main/bridge/types/now-playing.types';
import { readJsonWithBackup, writeFileAtomic } from '@main/shell/files/durable-file';
import { createSettingsStore } from '@main/shell/files/settings-store';
import type { ShellApp } from '../../../platform/port';

const LABEL = '[NowPlayingStore]';
const FILE_VERSION = 1;
/**
 * Longest id that a patch can store, counted in string units after trimming.
 */
const NOW_PLAYING_ID_MAX = 512;

/**
 * Both the fallback for reading and the store's initial value. The store hands out copies, so a
 * caller that changes its result does not change these defaults.
 */
export const DEFAULT_NOW_PLAYING_CONFIG: Readonly<NowPlayingConfig> = {
  enabled: false,
  hidden: false,
  sourceAppId: null,
  branchId: null,
  autoResolve: true,
};

export interface NowPlayingConfigStore {
  get(): Promise<NowPlayingConfig>;
  update(patch: unknown): Promise<NowPlayingConfig>;
}

/**
 * These two lists drive the check of the file as well as the cleaning of patches. A new setting
 * has to join one of them, or patches that carry it are dropped without a word.
 */
const SWITCHES = ['enabled', 'hidden', 'autoResolve'] as const;
const IDS = ['sourceAppId', 'branchId'] as const;

/**
 * Null is a valid id and means none is chosen. Undefined is not, so a missing id fails the file
 * check but leaves the current value alone in a patch.
 */
const isId = (value: unknown): value is string | null => value === null || typeof value === 'string';

/** A file of another version counts as damaged: what it means is not known here. */
function parseNowPlayingConfigFile(text: string): NowPlayingConfig | null {
  const file = JSON.parse(text) as Record<string, unknown> | null;
  const isValid =
    file?.version === FILE_VERSION &&
    SWITCHES.every((name) => typeof file[name] === 'boolean') &&
    IDS.every((name) => isId(file[name]));
  if (!isValid) return null;
  // The version belongs to the file and not to the settings; writing adds it again.
  const { version: _version, ...config } = file;
  return config as unknown as NowPlayingConfig;
}

/** Takes of a patch what fits the settings and leaves out the rest. */
function limpiarParche(patch: unknown): Partial<NowPlayingConfig> {
  // The type of null is also 'object', hence the optional reads below: null, a string or undefined
  // all end as an empty patch.
  const given = (typeof patch === 'object' ? patch : null) as Record<string, unknown> | null;
  const clean: Partial<NowPlayingConfig> = {};
  for (const name of SWITCHES) {
    const value = given?.[name];
    if (typeof value === 'boolean') clean[name] = value;
  }
  for (const name of IDS) {
    const value = given?.[name];
    // A blank id becomes null: '  ' trims to nothing and falls through to null. An id of 600
    // characters is cut to 512.
    if (isId(value)) clean[name] = value?.trim().slice(0, NOW_PLAYING_ID_MAX) || null;
  }
  return clean;
}

export function createNowPlayingConfigStore(app: Pick<ShellApp, 'userDataPath'>): NowPlayingConfigStore {
  const store = createSettingsStore<NowPlayingConfig>({
    label: LABEL,
    path: () => path.join(app.userDataPath, 'now-playing.json'),
    // Without a usable file the defaults hold, and no file is made until someone changes them.
    read: async (file) =>
      (await readJsonWithBackup(file, parseNowPlayingConfigFile, { label: LABEL })).value ?? DEFAULT_NOW_PLAYING_CONFIG,
    write: (file, config) =>
      writeFileAtomic(file, JSON.stringify({ version: FILE_VERSION, ...config }, null, 2), {
        backup: true,
        label: LABEL,
      }),
    initial: () => DEFAULT_NOW_PLAYING_CONFIG,
  });
  return {
    get: async () => ({ ...(await store.get()) }),
    // The patch is laid over the value current at the time of the update, so settings it does not
    // name keep what they had.
    update: async (patch) => ({ ...(await store.update((current) => ({ ...current, ...limpiarParche(patch) }))) }),
  };
}
