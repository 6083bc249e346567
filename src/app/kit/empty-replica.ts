/** The kit page runs outside the program, but its calendars ask the replica for the gym's time zone. */
import type { PowerSyncAdapter } from '@/common/replica/adapter';
import { errorResult, okResult } from '@main/bridge/envelope';

const refuse = async () => errorResult('DB_ERROR', 'The kit page has no replica');

export const EMPTY_REPLICA: PowerSyncAdapter = {
  query: async () => okResult([]),
  execute: refuse,
  executeBatch: refuse,
  getStatus: refuse,
  watch: () => () => {},
};
