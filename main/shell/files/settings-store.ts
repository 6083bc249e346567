/** Keeps the content of one small settings file: read once, changed one at a time, never ahead of the disk. */
import { oneAtATime } from '@/common/async/one-at-a-time';
import { errorCode } from './durable-file';

export interface SettingsFile<T> {
  label: string;
  /** Worked out at each use: start-up may still move the folder after the store was made. */
  path(): string;
  /** Null when the computer has no usable file yet. Fails when there is one that can't be read. */
  read(path: string): Promise<T | null>;
  write(path: string, content: T): Promise<void>;
  /** What a computer without a file starts with; saved at once. */
  initial(): T;
}

export interface SettingsStore<T> {
  /** What was last saved. Callers that ask while the file is being read share that read. */
  get(): Promise<T>;
  /** Saves what `change` makes of the current content, after the changes that were asked for before. */
  update(change: (current: T) => T): Promise<T>;
  /** Saves a content whatever the file holds, even when it can't be read. */
  replace(content: T): Promise<T>;
}

export function createSettingsStore<T>(file: SettingsFile<T>): SettingsStore<T> {
  const enqueue = oneAtATime();
  let content: T | null = null;
  let loading: Promise<T> | null = null;

  async function save(next: T): Promise<T> {
    await file.write(file.path(), next);
    content = next;
    return next;
  }

  async function load(): Promise<T> {
    if (content !== null) return content;
    const path = file.path();
    try {
      content = await file.read(path);
    } catch (error) {
      console.error(`${file.label} no se pudo leer ${path}:`, error);
      throw new Error(
        `${file.label} no se pudo leer ${path} (${errorCode(error) ?? 'error'}); se reintentará en la próxima operación`,
        { cause: error },
      );
    }
    return content ?? save(file.initial());
  }

  return {
    async get() {
      if (content !== null) return content;
      loading ??= enqueue(load).finally(() => (loading = null));
      return loading;
    },
    update: (change) => enqueue(async () => save(change(await load()))),
    replace: (next) => enqueue(() => save(next)),
  };
}
