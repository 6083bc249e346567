/** Answers the requests of the `accessControl` namespace about members on the terminals. */
import { splitErrorText } from '@/common/rules/access/terminal-error-text';
import { errorMessageOr, errorResult, okResult } from '@main/bridge/envelope';
import type { MemberSyncResult, SyncMemberOptions } from '@main/bridge/types/member-access.types';
import { messageOf } from '@main/services/access/message-of';
import type { MemberAccessServices } from '@main/services/member-access/create-member-access';
import { hasFailedTerminal, isRetryableSyncResult } from '@main/services/member-access/sync-results';
import type { RequestHandlers } from '@main/shell/handle';

/**
 * For steps that may fail without stopping the rest: used in a `catch`, it logs and lets the flow
 * continue with undefined.
 */
const logFailure = (text: string) => (error: unknown) => console.error(`[AccessControl] ${text}:`, error);

/**
 * Meant as the second argument of `then`. It turns a rejection into an error envelope, so the
 * request is answered instead of rejected.
 */
const refusal = (code: string, text: string) => (error: unknown) => {
  console.error(`${text}:`, error);
  return errorResult(code, errorMessageOr(error, text));
};

export function registerMemberAccessHandlers(requests: RequestHandlers, access: MemberAccessServices): void {
  const { outbox, reconciler } = access;

  /** Queued before the push, so that the sale reaches the terminals even if this push or the process fails. */
  async function syncAfterSale(memberId: string, { membershipOverride, saleId }: SyncMemberOptions) {
    // A queue that cannot be written is only logged, and the push below still goes ahead.
    await outbox
      .enqueue(memberId, { saleId, vigenciaProvisional: membershipOverride })
      .catch(logFailure('No se pudo encolar reconciliación'));
    // Asked after queuing, so the outbox can already take this sale into account. Without a sale
    // id, or if the lookup fails, `merged` is undefined and the caller's own override is pushed.
    const merged = saleId ? await outbox.vigenciaAEmpujar(memberId, saleId).catch(() => undefined) : undefined;
    const result = await access.syncMemberToAccessControl(memberId, {
      membershipOverride: merged ?? membershipOverride,
      saleId,
    });
    // A result can be successful and still list a failed terminal, hence both checks. If one
    // terminal failed, the sale is not marked as applied.
    if (saleId && result.success && !hasFailedTerminal(result))
      await outbox.provisionalAplicada(memberId, saleId).catch(logFailure('No se pudo marcar la vigencia aplicada'));
    return result;
  }

  // Works the other way round from a sale: it pushes first and queues the member only if the
  // result is worth a retry.
  async function syncByHand(memberId: string): Promise<MemberSyncResult> {
    const result = await access.syncMemberToAccessControl(memberId);
    if (isRetryableSyncResult(result))
      await outbox.enqueue(memberId).catch(logFailure('No se pudo encolar el reintento de sync'));
    return result;
  }

  // Uses `handle` with its own rejection branch because the error code comes out of the error's
  // text; CAPACITY_READ_FAILED applies only when the text yields none.
  requests.handle('db:access-control:read-capacity', (_event, deviceId) =>
    access.leerCapacidadDelTerminal(deviceId).then(okResult, (error: unknown) => {
      console.error('Error reading capacity:', error);
      const { code = 'CAPACITY_READ_FAILED', message } = splitErrorText(messageOf(error));
      return errorResult(code, message);
    }),
  );

  requests.handleSafely(
    'db:access-control:member-terminals',
    'MEMBER_TERMINALS_ERROR',
    'Error reading member terminals',
    (memberId) => access.terminalesDelSocio(memberId),
  );

  // The override alone chooses the path. Options with a `saleId` but no `membershipOverride` go
  // through `syncByHand`, which never sees the sale id.
  requests.handle('db:access-control:sync-member', (_event, memberId, options) =>
    (options?.membershipOverride ? syncAfterSale(memberId, options) : syncByHand(memberId)).then(
      (result) => {
        if (result.success) {
          console.log(`Member ${memberId} synced successfully`);
          return okResult(result);
        }
        const { errorCode = 'SYNC_FAILED', errorMessage = 'Failed to sync member', summary } = result;
        console.error(`Member ${memberId} was not synced: ${errorMessage}`, summary ?? '');
        // The failure keeps the whole result as `data`, so the caller can still see what happened
        // on each terminal.
        return { ...errorResult(errorCode, errorMessage), data: result };
      },
      refusal('SYNC_ERROR', 'Error syncing member'),
    ),
  );

  requests.handle('db:access-control:sync-member-to-device', (_event, memberId, deviceId) =>
    access.syncMemberToDevice(memberId, deviceId).then(
      (result) => {
        // `||` also replaces an empty message, which a destructuring default would let through.
        if (!result.success)
          return errorResult(result.errorCode, result.errorMessage || 'Failed to sync member to device');
        console.log(`Member ${memberId} synced to device ${deviceId} successfully`);
        return okResult(result);
      },
      refusal('SYNC_ERROR', 'Error syncing member to device'),
    ),
  );

  requests.handle('db:access-control:remove-member-from-devices', (_event, memberId) =>
    access.removeMemberFromAccessControl(memberId).then(
      ({ success, summary, ...failure }) => {
        // `summary` is returned in both outcomes; the remaining fields are only read on failure.
        if (success) return okResult({ summary });
        const { errorCode = 'REMOVE_FAILED', errorMessage = 'Failed to remove member from devices' } = failure;
        return { ...errorResult(errorCode, errorMessage), data: { summary } };
      },
      refusal('REMOVE_ERROR', 'Error removing member'),
    ),
  );

  requests.handleSafely(
    'db:access-control:validate-members-sync',
    'VALIDATION_ERROR',
    'Error validating members sync',
    async () => {
      console.log('[AccessControl] Starting member sync validation...');
      // Problems with single members come back as the `errors` count within a normal answer; only
      // a rejection of the whole run becomes VALIDATION_ERROR.
      const summary = await access.validateMembersInDevices();
      const { updated, validated, errors } = summary;
      console.log(
        `[AccessControl] Validation completed: ${updated} members updated, ${validated} validated, ${errors} errors`,
      );
      return summary;
    },
  );

  requests.handleSafely(
    'db:access-control:enqueue-resync',
    'ENQUEUE_ERROR',
    'Error encolando el re-sync',
    async (memberIds, formerName) => {
      // Anything but an id would make the outbox file invalid.
      const ids = Array.isArray(memberIds) ? memberIds.filter((id) => typeof id === 'string') : [];
      // A former name can belong to one member only, so it is ignored for a list of two. The count
      // is taken after filtering: `[7, 'a']` leaves one id and the name is noted for 'a'. It is
      // noted before queuing, so it is in place when the member's turn comes.
      if (formerName && ids.length === 1) await access.noteFormerName(ids[0]!, formerName);
      // Anything that is not a list ends up here as an empty one, not as an error.
      return { enqueued: await reconciler.enqueueMany(ids) };
    },
  );

  requests.handleSafely('db:access-control:get-resync-status', 'STATUS_ERROR', 'Error leyendo el estado', () =>
    outbox.getQueueStatus(),
  );
}
