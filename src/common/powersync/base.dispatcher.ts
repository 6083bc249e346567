/** The default dispatcher: POST a new row, PATCH and DELETE a known one. */
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { withWholeGroup } from './column-groups';
import { buildPatchBody, changeRules, newRowRules, toRequestBody } from './request-body';
import { dispatcherFor, requireOpData, type OpHandlers, type UploadDispatcher } from './upload-dispatcher';
import { rowPath, sendUploadRequest } from './upload-request';

/** `group` names columns of which an update sends all or none. */
export function restHandlers(table: TableDefinition, endpointBase: string, group: readonly string[] = []): OpHandlers {
  const [insertRules, updateRules] = [newRowRules(table), changeRules(table)];
  return {
    PUT: (op, deps) => {
      // `id` comes after the spread, so the operation's own id wins over whatever the columns
      // might bring.
      const body = { ...toRequestBody(requireOpData(op), insertRules), id: op.id };
      return sendUploadRequest(op, deps, 'POST', endpointBase, body);
    },
    PATCH: async (op, deps) => {
      // The group is completed before the rules apply, so columns read from this desk's row are
      // renamed and filtered like the changed ones.
      const body = buildPatchBody(await withWholeGroup(op, deps, group), deps, updateRules);
      // No body means that nothing is left to send. The handler then ends normally and the queue
      // moves on.
      if (body) await sendUploadRequest(op, deps, 'PATCH', rowPath(endpointBase, op), body);
    },
    DELETE: (op, deps) => sendUploadRequest(op, deps, 'DELETE', rowPath(endpointBase, op)),
  };
}

/**
 * The tuple keeps both signatures in step, and `settings[0]` makes sure that the dispatcher is
 * registered for the same table whose rules the handlers use.
 */
export const createRestDispatcher = (...settings: Parameters<typeof restHandlers>): UploadDispatcher =>
  dispatcherFor(settings[0], restHandlers(...settings));
