/** The default dispatcher: POST a new row, PATCH and DELETE a known one. */
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { buildPatchBody, changeRules, newRowRules, toRequestBody } from './request-body';
import { dispatcherFor, requireOpData, type OpHandlers, type UploadDispatcher } from './upload-dispatcher';
import { rowPath, sendUploadRequest } from './upload-request';

export function restHandlers(table: TableDefinition, endpointBase: string): OpHandlers {
  const [insertRules, updateRules] = [newRowRules(table), changeRules(table)];
  return {
    PUT: (op, deps) => {
      const body = { ...toRequestBody(requireOpData(op), insertRules), id: op.id };
      return sendUploadRequest(op, deps, 'POST', endpointBase, body);
    },
    PATCH: async (op, deps) => {
      const body = buildPatchBody(op, deps, updateRules);
      if (body) await sendUploadRequest(op, deps, 'PATCH', rowPath(endpointBase, op), body);
    },
    DELETE: (op, deps) => sendUploadRequest(op, deps, 'DELETE', rowPath(endpointBase, op)),
  };
}

export const createRestDispatcher = (table: TableDefinition, endpointBase: string): UploadDispatcher =>
  dispatcherFor(table, restHandlers(table, endpointBase));
