/**
 * The members whose credential still has to be written to the terminals or withdrawn from them. It is kept in a file,
 * so that a terminal that was off still gets them after a restart. The reconciler works it off.
 */
import path from 'node:path';
import { oneAtATime } from '@/common/async/one-at-a-time';
import { compareInstants } from '@/common/days/timestamps';
import type { VigenciaProvisional } from '@/common/rules/membership/membership-coverage';
import type { DeviceSyncResult, MemberSyncResult, ResyncStatus } from '@main/bridge/types/member-access.types';
import { readJsonWithBackup, writeFileAtomic } from '@main/shell/files/durable-file';
import type { AccessContext } from '../access/access-context';

const OUTBOX_FILE = 'access-sync-outbox.json';
const OUTBOX_FORMAT_VERSION = 1;
export const RECONCILER_TAG = '[AccessSyncReconciler]';

export interface OutboxEntry {
  memberId: string;
  enqueuedAt: string;
  /** Only informative: an entry is given up for its age, never for its attempts. */
  attempts: number;
  /** Absent means "sync". */
  action?: 'sync' | 'revoke';
  /** The entry waits until the replica holds this sale's membership period. */
  saleId?: string;
  /** What the terminals get while it waits. */
  vigenciaProvisional?: VigenciaProvisional;
  /** Some terminal hasn't taken that validity yet. */
  provisionalPendiente?: boolean;
  /** The terminals that have it already. They aren't written again while the replica may be out of date. */
  taken?: DeviceSyncResult[];
  /** The window to write for a former employee whose paid membership starts later. */
  firmaExPersonal?: string;
  lastAttemptAt?: string;
  lastCode?: string;
}

export interface EnqueueOptions extends Pick<
  OutboxEntry,
  'action' | 'saleId' | 'vigenciaProvisional' | 'firmaExPersonal'
> {
  /** False when a sweep follows anyway. */
  kick?: boolean;
}

export type KickReason = 'post-enqueue' | 'post-enqueue-many';

function parseOutbox(text: string): OutboxEntry[] | null {
  const { version, entries } = JSON.parse(text) as { version?: unknown; entries?: unknown };
  if (version !== OUTBOX_FORMAT_VERSION || !Array.isArray(entries)) return null;
  return entries.every((entry) => typeof entry?.memberId === 'string') ? entries : null;
}

/** Two sales whose periods the server hasn't confirmed yet: the member keeps the days of both. */
const mergeProvisional = (earlier: VigenciaProvisional, newer: VigenciaProvisional): VigenciaProvisional => ({
  startDate: newer.startDate,
  coverageStartDate: [earlier.coverageStartDate, newer.coverageStartDate].toSorted()[0]!,
  expirationDate: [earlier.expirationDate, newer.expirationDate].toSorted()[1]!,
});

const hasPendingSale = (entry: OutboxEntry | undefined) => Boolean(entry?.saleId && entry.vigenciaProvisional);

interface Collaborators {
  saleAlive: (saleId: string) => Promise<boolean>;
  /** Asks for a sweep soon. */
  kick: (reason: KickReason) => void;
}

/** Every operation rejects while the file exists and can't be read: an empty outbox would let a paid member be evicted. */
export function createSyncOutbox({ app, clock }: AccessContext, { saleAlive, kick }: Collaborators) {
  const file = () => path.join(app.userDataPath, OUTBOX_FILE);
  const now = () => new Date(clock.now()).toISOString();
  const inWriteOrder = oneAtATime();
  const inEnqueueOrder = oneAtATime();
  /** Asked for again since the sweep took them up, so its result for them may be out of date. */
  const touched = new WeakSet<OutboxEntry>();
  let loading: Promise<Map<string, OutboxEntry>> | undefined;

  function touch(entry: OutboxEntry): void {
    touched.add(entry);
    delete entry.taken;
  }

  /** By member, in queue order. */
  function load() {
    loading ??= readJsonWithBackup(file(), parseOutbox, { label: RECONCILER_TAG }).then(
      ({ value }) => new Map(value?.map((entry) => [entry.memberId, entry])),
      (error: unknown) => {
        loading = undefined;
        throw error;
      },
    );
    return loading;
  }

  const entryOf = async (memberId: string) => (await load()).get(memberId);

  const save = () =>
    inWriteOrder(async () => {
      const outbox = { version: OUTBOX_FORMAT_VERSION, entries: [...(await load()).values()] };
      await writeFileAtomic(file(), JSON.stringify(outbox, null, 2), { backup: true, label: RECONCILER_TAG });
    });

  const newEntry = (memberId: string): OutboxEntry => ({ memberId, enqueuedAt: now(), attempts: 0, action: 'sync' });

  function baseOnSale(entry: OutboxEntry, saleId: string, vigenciaProvisional: VigenciaProvisional | undefined) {
    const provisionalPendiente = vigenciaProvisional && true;
    Object.assign(entry, { saleId, enqueuedAt: now(), attempts: 0, vigenciaProvisional, provisionalPendiente });
  }

  async function withEarlierSale(earlier: OutboxEntry | undefined, { saleId, vigenciaProvisional }: EnqueueOptions) {
    const { saleId: earlierSale, vigenciaProvisional: earlierValidity } = earlier ?? {};
    if (!vigenciaProvisional || !earlierValidity || !earlierSale || earlierSale === saleId) return vigenciaProvisional;
    return (await saleAlive(earlierSale))
      ? mergeProvisional(earlierValidity, vigenciaProvisional)
      : vigenciaProvisional;
  }

  /** "queued" is new work for the reconciler; "amended" changes what it already had to do. */
  function apply(entry: OutboxEntry, isNew: boolean, request: EnqueueOptions): 'queued' | 'amended' | 'unchanged' {
    const { action, saleId, vigenciaProvisional, firmaExPersonal } = request;
    const wasRevoke = entry.action === 'revoke';
    if (action === 'revoke') {
      // A paid sale outranks the end of an employment.
      if (wasRevoke || entry.saleId) return 'unchanged';
      Object.assign(entry, { action, attempts: 0, lastCode: undefined, firmaExPersonal: undefined });
      return 'queued';
    }
    if (saleId && saleId !== entry.saleId) baseOnSale(entry, saleId, vigenciaProvisional);
    else if (firmaExPersonal && firmaExPersonal !== entry.firmaExPersonal) entry.firmaExPersonal = firmaExPersonal;
    else if (!isNew) return 'unchanged';
    if (wasRevoke) Object.assign(entry, { action: 'sync', attempts: 0, lastCode: undefined });
    return isNew || wasRevoke ? 'queued' : 'amended';
  }

  async function enqueue(memberId: string, options: EnqueueOptions = {}): Promise<void> {
    const entries = await load();
    // In order, so that of two quick sales the second one finds the first.
    const outcome = await inEnqueueOrder(async () => {
      const vigenciaProvisional = await withEarlierSale(entries.get(memberId), options);
      const isNew = !entries.has(memberId);
      const entry = entries.get(memberId) ?? newEntry(memberId);
      entries.set(memberId, entry);
      touch(entry);
      return apply(entry, isNew, { ...options, vigenciaProvisional });
    });
    if (outcome === 'unchanged') return;
    await save();
    if (outcome === 'amended') return;
    console.log(`${RECONCILER_TAG} Encolado ${memberId} (${options.action ?? 'sync'}) (${entries.size} pendiente(s))`);
    if (options.kick !== false) kick('post-enqueue');
  }

  /** One save and one sweep for any number of members. Members whose credential is being withdrawn don't count. */
  async function enqueueMany(memberIds: readonly string[]): Promise<number> {
    const entries = await load();
    const wanted = memberIds.filter((memberId) => entries.get(memberId)?.action !== 'revoke');
    if (wanted.length === 0) return 0;
    for (const memberId of wanted) {
      const entry = entries.get(memberId) ?? newEntry(memberId);
      Object.assign(entry, { attempts: 0, lastCode: undefined });
      if (!entry.saleId) entry.enqueuedAt = now();
      if (hasPendingSale(entry)) entry.provisionalPendiente = true;
      entries.set(memberId, entry);
      touch(entry);
    }
    await save();
    console.log(
      `${RECONCILER_TAG} Encolados ${wanted.length} socio(s) tras un ajuste de vigencia (${entries.size} pendiente(s))`,
    );
    kick('post-enqueue-many');
    return wanted.length;
  }

  return {
    enqueue,
    enqueueMany,
    save,

    /** Makes the next sweep write the validity of the member's pending sale again. False when there is none. */
    async reactivarProvisional(memberId: string): Promise<boolean> {
      const entry = await entryOf(memberId);
      if (!entry || !hasPendingSale(entry)) return false;
      Object.assign(entry, { provisionalPendiente: true, attempts: 0 });
      touch(entry);
      await save();
      kick('post-enqueue');
      return true;
    },

    /** The member has paid, although the replica may still show the old membership. */
    tieneVentaPendiente: async (memberId: string): Promise<boolean> => hasPendingSale(await entryOf(memberId)),

    pendingSaleId: async (memberId: string): Promise<string | undefined> => (await entryOf(memberId))?.saleId,

    async vigenciaAEmpujar(memberId: string, saleId: string): Promise<VigenciaProvisional | undefined> {
      const entry = await entryOf(memberId);
      return entry?.saleId === saleId ? entry.vigenciaProvisional : undefined;
    },

    async provisionalAplicada(memberId: string, saleId: string): Promise<void> {
      const entry = await entryOf(memberId);
      if (entry?.saleId !== saleId || !entry.provisionalPendiente) return;
      entry.provisionalPendiente = false;
      await save();
    },

    miembrosPendientes: async (): Promise<Set<string>> => new Set((await load()).keys()),

    async getQueueStatus(): Promise<ResyncStatus> {
      const entries = [...(await load()).values()];
      const [oldest] = entries.map(({ enqueuedAt }) => enqueuedAt).toSorted(compareInstants);
      return { pending: entries.length, oldestEnqueuedAt: oldest ?? null };
    },

    /** After the reconciler has tried an entry. What was asked for meanwhile is still to be written everywhere. */
    noteTaken(entry: OutboxEntry, { summary }: MemberSyncResult): void {
      if (!touched.has(entry)) entry.taken = summary?.results.filter(({ success }) => success);
    },

    /** For one pass of the reconciler, which changes the entries in place. Enqueues go on meanwhile. */
    async beginPass() {
      const entries = await load();
      const snapshot = [...entries.values()];
      return {
        snapshot,
        takeUp: (entry: OutboxEntry): void => void touched.delete(entry),
        /** An entry that was asked for again since `takeUp` stays for the next pass. */
        drop(entry: OutboxEntry): void {
          if (!touched.has(entry)) entries.delete(entry.memberId);
        },
        moveToEnd(entry: OutboxEntry): void {
          entries.delete(entry.memberId);
          entries.set(entry.memberId, entry);
        },
      };
    },
  };
}

export type SyncOutbox = ReturnType<typeof createSyncOutbox>;
