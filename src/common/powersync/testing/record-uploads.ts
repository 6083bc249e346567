/** Runs upload passes against a pretended server and tells what was asked of it. */
import { vi } from 'vitest';
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';
import { createUploadPass } from '../connector';
import type { UploadOp, UploadRefusal, UploadSession } from '../upload-contract';

type Columns = Record<string, SqlValue>;
export type Change = readonly [op: UploadOp['op'], table: string, id: string, opData?: Columns];

export const put = (table: string, id: string, columns: Columns = {}): Change => ['PUT', table, id, columns];
export const patch = (table: string, id: string, columns: Columns): Change => ['PATCH', table, id, columns];
export const remove = (table: string, id: string): Change => ['DELETE', table, id];

interface SentRequest {
  /** "POST /sales" */
  route: string;
  body: unknown;
  key: string;
}

interface Answer {
  status: number;
  message?: string | string[];
  /** In place of the JSON with the message. */
  text?: string;
  type?: string;
}

export interface Setting {
  /** By route; 200 for any other. A list answers one request after the other; an error stands for no answer. */
  answers?: Record<string, Answer | Error | (Answer | Error)[]>;
  claims?: object;
  /** What any read of the replica finds. */
  row?: SqlRow;
  session?: Partial<UploadSession>;
}

export interface Upload {
  requests: SentRequest[];
  /** What was reported as lost: reason, message, and the id by which the server counts it once. */
  drops: { reason: string; errorMessage: string; clientEventId: string; [more: string]: unknown }[];
  refusal?: UploadRefusal;
  isCompleted: boolean;
  /** The next attempt, or the next transaction when this one has left the queue. */
  again: () => Promise<void>;
}

export const tokenWith = (claims: object) => `head.${btoa(JSON.stringify(claims))}.signature`;

const plannedAnswers = ({ answers = {} }: Setting) =>
  new Map(Object.entries(answers).map(([route, planned]) => [route, [planned].flat()]));

/** Uploads one transaction. */
export async function upload(changes: readonly Change[], setting: Setting = {}): Promise<Upload> {
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  const planned = plannedAnswers(setting);
  const result: Upload = { requests: [], drops: [], isCompleted: false, again: () => pass(session) };
  const respond = async (url: string, { method = 'GET', body, headers }: RequestInit & { body?: string }) => {
    const sent = body && JSON.parse(body);
    const route = `${method} ${url.slice('http://api'.length)}`;
    if (route === 'POST /sync-telemetry/drops') result.drops.push(...sent.events);
    else result.requests.push({ route, body: sent, key: new Headers(headers).get('Idempotency-Key')! });
    const answer = planned.get(route)?.shift() ?? { status: 200 };
    if (answer instanceof Error) throw answer;
    const { status, message, text = JSON.stringify({ message }), type = 'application/json' } = answer;
    return new Response(text || null, { status, headers: { 'Content-Type': type } });
  };
  vi.stubGlobal('fetch', vi.fn(respond));
  const crud = changes.map(([op, table, id, opData], at) => ({
    op,
    table,
    id,
    opData,
    transactionId: 7,
    clientId: at + 1,
  }));
  const session: UploadSession = {
    apiUrl: 'http://api',
    clientVersion: '1.0.0',
    replicaId: 'desk',
    signal: new AbortController().signal,
    getToken: () => tokenWith(setting.claims ?? {}),
    versionVerdict: async () => ({ puedeEscribir: true }) as Awaited<ReturnType<UploadSession['versionVerdict']>>,
    nextTransaction: async () =>
      result.isCompleted || result.refusal
        ? null
        : {
            crud,
            transactionId: 7,
            complete: async () => void (result.isCompleted = true),
            drop: async (refusal) => void (result.refusal = refusal),
          },
    getAll: async <T>() => (setting.row ? [setting.row as T] : []),
    getOptional: async <T>() => (setting.row as T) ?? null,
    ...setting.session,
  };
  const pass = createUploadPass({ newUserPasswordPrefix: 'provisional-1' });
  await pass(session);
  return result;
}
