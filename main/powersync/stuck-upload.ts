/** Notices when the oldest queued change fails again and again: everything behind it waits too. */
import type { UploadTransaction } from '@/common/powersync/upload-contract';
import type { StuckUpload } from '@main/bridge/types/db.types';

/** A server that restarts fails once or twice. */
const FAILURES = 3;

export function watchForStuckUpload() {
  let oldest: (StuckUpload & { clientId: number; attempts: number }) | null = null;

  return {
    /** Call it with each transaction that is about to be tried; use what it returns. */
    tried(transaction: UploadTransaction): UploadTransaction {
      const { table, op, opData, clientId } = transaction.crud[0]!;
      if (oldest?.clientId !== clientId) {
        // The change's own time holds over restarts.
        const writtenAt = opData?.updated_at ?? opData?.created_at;
        const since = typeof writtenAt === 'string' ? writtenAt : new Date().toISOString();
        oldest = { clientId, attempts: 0, tableName: table, opType: op, since, statusCode: null };
      }
      oldest.attempts++;
      const leaving = async (leave: Promise<void>) => {
        await leave;
        oldest = null;
      };
      return {
        ...transaction,
        complete: () => leaving(transaction.complete()),
        drop: (refusal) => leaving(transaction.drop(refusal)),
      };
    },
    /** Call it after each try. Without an error the server couldn't be reached, or has the change. */
    ended(error?: unknown): void {
      const status = (error as { status?: unknown } | undefined)?.status;
      if (oldest) oldest.statusCode = typeof status === 'number' ? status : null;
    },
    get current(): StuckUpload | null {
      if (!oldest || oldest.attempts <= FAILURES) return null;
      const { tableName, opType, since, statusCode } = oldest;
      return { tableName, opType, since, statusCode };
    },
  };
}
