/**
 * The ids that jukebox writes carry in their body. A write that may have been done although it failed keeps its id, so
 * that the server recognises the repetition.
 */
import { MINUTE_MS } from '@/common/days/time-zones';
import { describeJukeboxError, type JukeboxError } from './jukebox-errors';

const JUKEBOX_OP_ID_TTL_MS = 10 * MINUTE_MS;

/** One id for each operation, until ten minutes after its last use. */
export class OperationIdStore {
  readonly ids = new Map<string, { id: string; usado: number }>();
  readonly #nuevo: () => string;
  readonly #caducaEnMs: number;

  constructor({ nuevo = () => crypto.randomUUID() as string, caducaEnMs = JUKEBOX_OP_ID_TTL_MS } = {}) {
    this.#nuevo = nuevo;
    this.#caducaEnMs = caducaEnMs;
  }

  idPara(key: string): string {
    this.soltarCaducados();
    const id = this.ids.get(key)?.id ?? this.#nuevo();
    this.ids.set(key, { id, usado: Date.now() });
    return id;
  }

  soltar(key: string): void {
    this.ids.delete(key);
  }

  soltarDonde(isOver: (key: string) => boolean): void {
    for (const key of this.ids.keys()) if (isOver(key)) this.ids.delete(key);
  }

  soltarCaducados(): void {
    const oldest = Date.now() - this.#caducaEnMs;
    this.soltarDonde((key) => this.ids.get(key)!.usado <= oldest);
  }

  get vivos(): number {
    this.soltarCaducados();
    return this.ids.size;
  }
}

export const reviewIds = new OperationIdStore();
export const officialListIds = new OperationIdStore();
export const queueResolutionIds = new OperationIdStore();

/** What makes two writes the same operation. */
export const operationKey = (...parts: unknown[]): string => JSON.stringify(parts);

export const queueResolutionKey = (songKey: string, branchId: string, outcome: 'played' | 'skipped'): string =>
  operationKey(songKey, branchId, outcome);

/** A song that has left its branch's queue needs no repetition. */
export function forgetResolutions(branchId: string | null, songKeysLeft: readonly string[]): void {
  queueResolutionIds.soltarDonde((key) => {
    const [songKey, branch] = JSON.parse(key) as [string, string];
    return branch === branchId && !songKeysLeft.includes(songKey);
  });
}

export type OperationResult<T> = { ok: true; value: T } | { ok: false; error: JukeboxError };

/** Never rejects. */
export async function runWithOpId<T>(
  store: OperationIdStore,
  key: string,
  call: (id: string) => Promise<T>,
): Promise<OperationResult<T>> {
  try {
    const value = await call(store.idPara(key));
    store.soltar(key);
    return { ok: true, value };
  } catch (caught) {
    const error = describeJukeboxError(caught);
    if (!error.mayHaveApplied) store.soltar(key);
    return { ok: false, error };
  }
}
