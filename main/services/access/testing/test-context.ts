/** The access services' surroundings for a test: a replica in memory, a temporary folder and a test clock. */
import path from 'node:path';
import type { EventChannel, Events } from '@main/bridge/contract';
import type { ResultEnvelope } from '@main/bridge/envelope';
import type { SqlValue } from '@main/bridge/types/db.types';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { createGymClock } from '@main/shell/gym-clock';
import type { Host } from '../../../../platform/host/host';
import type { AccessContext, ReplicaAccess } from '../access-context';
import { createTestClock } from './test-clock';

const noNetwork = () => {
  throw new Error('This test has no network: give it the host of a simulated one.');
};

const UNCONNECTED_HOST: Host = {
  os: 'linux',
  networkInterfaces: () => ({}),
  connect: noNetwork,
  listen: noNetwork,
  openUdp: noNetwork,
  run: noNetwork,
  launch: noNetwork,
};

function dataOf<T>(result: ResultEnvelope<T>): T {
  if (!result.success) throw new Error(result.error.message);
  return result.data;
}

export function createTestContext(given: Partial<Omit<AccessContext, 'clock'>> & { now?: number | string } = {}) {
  const { now, ...overrides } = given;
  const clock = createTestClock(now);
  const memory = createMemoryReplica();
  const getAll = async <Row>(sql: string, params?: readonly SqlValue[]) =>
    dataOf(await memory.adapter.query(sql, params)) as Row[];
  const replica: ReplicaAccess = {
    isInitialized: () => true,
    isCurrent: () => true,
    getAll,
    getOptional: async <Row>(sql: string, params?: readonly SqlValue[]) => (await getAll<Row>(sql, params))[0] ?? null,
    execute: async (sql, params) => dataOf(await memory.adapter.execute(sql, params)),
  };
  const audit: { action: string; details: unknown }[] = [];
  const pushes: { channel: EventChannel; payload: unknown }[] = [];
  const context: AccessContext = {
    app: {
      userDataPath: temporaryFolder(),
      resourcesPath: path.resolve(import.meta.dirname, '../../../../resources'),
      isPackaged: false,
    },
    env: {},
    host: UNCONNECTED_HOST,
    clock,
    gymClock: createGymClock({
      replicaGetOptional: (sql, params) => context.replica.getOptional(sql, params),
      now: () => clock.now(),
    }),
    replica,
    secureStorage: {
      isAvailable: async () => true,
      encrypt: async (plain) => Buffer.from(plain).toString('base64'),
      decrypt: async (sealed) => Buffer.from(sealed, 'base64').toString(),
    },
    auditLog: (action, details) => void audit.push({ action, details }),
    broadcastToWindows: (channel, payload) => void pushes.push({ channel, payload: structuredClone(payload) }),
    ...overrides,
  };
  return {
    context,
    clock,
    /** `put` and `remove` change rows as the sync does. */
    memory,
    audit,
    /** What the windows received on a channel. */
    pushed: <C extends EventChannel>(channel: C) =>
      pushes.filter((push) => push.channel === channel).map((push) => push.payload as Events[C]),
  };
}
