/** The default dispatcher: POST a new row, PATCH and DELETE a known one. */
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { bodyRules, buildPatchBody, toRequestBody, type BodyOptions, type ColumnOf } from './request-body';
import { dispatcherFor, requireOpData, type OpHandlers, type UploadDispatcher } from './upload-dispatcher';
import { rowPath, sendUploadRequest } from './upload-request';

export interface RestOptions<Column extends string> extends Pick<BodyOptions<Column>, 'extraBlacklist' | 'jsonKeys'> {
  /** Sent only with a new row. */
  extraBlacklistOnUpdate?: readonly Column[];
  /** Columns whose null is sent in an update; a new row sends no nulls. */
  nullPassthroughKeysOnUpdate?: readonly Column[];
}

export function restHandlers<T extends TableDefinition>(
  table: T,
  endpointBase: string,
  options: RestOptions<ColumnOf<T>> = {},
): OpHandlers {
  const { extraBlacklist = [], extraBlacklistOnUpdate = [], jsonKeys, nullPassthroughKeysOnUpdate } = options;
  const insertRules = bodyRules(table, { extraBlacklist, jsonKeys });
  const updateRules = bodyRules(table, {
    extraBlacklist: [...extraBlacklist, ...extraBlacklistOnUpdate],
    jsonKeys,
    nullPassthroughKeys: nullPassthroughKeysOnUpdate,
  });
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

export function createRestDispatcher<T extends TableDefinition>(
  table: T,
  endpointBase: string,
  options?: RestOptions<ColumnOf<T>>,
): UploadDispatcher {
  return dispatcherFor(table, restHandlers(table, endpointBase, options));
}
