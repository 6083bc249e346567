/** Entries to the gym, which are only ever added. */
import { gymAccessLogs } from '@main/powersync/tables/reception.tables';
import { restHandlers } from '../base.dispatcher';
import { dispatcherFor, refuse } from '../upload-dispatcher';

/**
 * Shared by PATCH and DELETE; the message takes the operation's name from the op, so a deletion
 * reads "DELETE not supported".
 */
const refuseChange = refuse(
  ({ op }) => `[gym-access-logs dispatcher] ${op} not supported — access logs are append-only (INSERT only).`,
);

/**
 * Picks PUT alone from the REST handlers, so changes and deletions can't slip through.
 */
const gymAccessLogsDispatcher = dispatcherFor(gymAccessLogs, {
  PUT: restHandlers(gymAccessLogs, '/gym-access-logs').PUT,
  PATCH: refuseChange,
  DELETE: refuseChange,
});

export default [gymAccessLogsDispatcher];
