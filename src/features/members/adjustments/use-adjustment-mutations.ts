/** The adjustments that take one request each. */
import { ErrorDelServidor, KEY_REUSED } from '@/common/server/server-error';
import { type ServerActionOptions, useServerAction } from '@/common/server/use-server-action';
import { resyncMembers } from './adjustment-effects';
import { membershipAdjustmentsClient as client } from './membership-adjustments-client';

/**
 * `failure` is the text for an error that brings no message of its own.
 */
interface AdjustmentCall<Input, Data> extends ServerActionOptions<Input, Data> {
  failure: string;
  /** For a second attempt with other data, after the first one reached the server. */
  keyReused?: string;
}

/**
 * The default for a reused key. It suits dialogs in which a new opening makes a new operation.
 */
const REOPEN =
  'El intento anterior sí llegó al servidor, con otros datos: este no se guardó. Revisa el vencimiento y, si hace falta otro ajuste, cierra y vuelve a abrir este diálogo.';

/** The client derives the keys, so repeating a call is safe and a lost answer needs no warning of its own. */
const useAdjustmentCall = <Input, Data>({ keyReused = REOPEN, ...options }: AdjustmentCall<Input, Data>) =>
  useServerAction<Input, Data>({
    ...options,
    key: 'none',
    blockOffline: false,
    // `||` and not `??`, so that an empty message also falls back to `failure`.
    explain: ({ message }) => message || options.failure,
    // Only a reused key is reworded, and the original error goes along inside the new one. Other
    // errors pass unchanged.
    toError: (error) => (error.code === KEY_REUSED ? new ErrorDelServidor(keyReused, error) : error),
  });

export const useGrantCourtesyDaysMutation = () =>
  useAdjustmentCall({
    send: client.apply,
    failure: 'No se pudieron otorgar los días',
    // Only members who got days are queued; skipped and failed ones kept their date.
    onSuccess: ({ applied }) => resyncMembers(applied),
  });

export const useApplyPenaltyMutation = () =>
  useAdjustmentCall({
    send: client.applyPenalty,
    failure: 'No se pudieron quitar los días',
    // A sanction that was already in place changed nothing this time, so the list is empty.
    // Otherwise the answer itself is the one entry.
    onSuccess: (penalty) => resyncMembers(penalty.alreadyApplied ? [] : [penalty]),
  });

const NOT_PREVIEWED = 'No se pudo calcular a cuántos socios afecta';

/**
 * Neither preview has an `onSuccess`: a calculation moves no date, so there is nobody to resync.
 */
export const usePreviewAdjustmentMutation = () => useAdjustmentCall({ send: client.preview, failure: NOT_PREVIEWED });

export const usePreviewBulkAdjustmentMutation = () =>
  useAdjustmentCall({ send: client.previewBulk, failure: NOT_PREVIEWED });

export const useRevertAdjustmentMutation = () =>
  useAdjustmentCall({
    send: client.revertOne,
    failure: 'No se pudo deshacer',
    // An adjustment that was already undone comes with an empty `reverted`, and then nobody is
    // queued.
    onSuccess: ({ reverted }) => resyncMembers(reverted),
  });

/**
 * It has its own `keyReused` because the default speaks of an expiration and of reopening a
 * dialog, which doesn't fit a notice.
 */
export const useNotifyAdjustmentBatchMutation = () =>
  useAdjustmentCall({
    send: client.notifyBatch,
    failure: 'No se pudo avisar a los socios',
    keyReused: 'A estos socios ya se les mandó el aviso, con otro texto: este no se envió.',
  });
