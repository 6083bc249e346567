/** Class sessions: the server makes them from their templates, the desk changes when, where and with whom they are. */
import { classSessions } from '@main/powersync/tables/schedule.tables';
import { changeRules, isSyncBookkeepingOnly, reportStrippedNulls, toRequestBody } from '../request-body';
import { dispatcherFor, DispatcherTerminalError, refuse, requireOpData } from '../upload-dispatcher';
import { rowPath, sendUploadRequest } from '../upload-request';

const rules = changeRules(classSessions);

/**
 * Only PATCH can reach the server; the other two operations are refused with a message.
 */
const classSessionsDispatcher = dispatcherFor(classSessions, {
  PUT: refuse(() => '[class-sessions dispatcher] PUT not supported; sessions are server-generated from templates.'),
  PATCH: async (op, deps) => {
    const columns = requireOpData(op);
    // Must come before the check for an empty body, or a change of bookkeeping columns alone would
    // end as an error.
    if (isSyncBookkeepingOnly(columns)) return;
    const body = toRequestBody(columns, rules);
    // A patch of `status` alone leaves nothing to send and throws, whereas `status` beside
    // `substitute_instructor_id` goes out with just the substitute.
    if (Object.keys(body).length === 0)
      throw new DispatcherTerminalError(
        '[class-sessions dispatcher] PATCH sin campos enviables: `status`, `cancellation_reason` y `current_enrollment` son server-owned. Usa POST /class-sessions/:id/cancel o /complete.',
      );
    // Reached only when something is left to send, so a patch that throws above reports no
    // stripped nulls.
    reportStrippedNulls(op, deps, rules);
    await sendUploadRequest(op, deps, 'PATCH', rowPath('/class-sessions', op), body);
  },
  DELETE: refuse(
    () => '[class-sessions dispatcher] las sesiones no se borran; cancélalas con POST /class-sessions/:id/cancel.',
  ),
});

export default [classSessionsDispatcher];
