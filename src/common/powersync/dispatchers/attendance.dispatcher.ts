/** The staff's time clock and its settings. */
import { attendanceConfig, employeeAttendance } from '@main/powersync/tables/staff.tables';
import { reportDrop } from '../drop-telemetry';
import {
  buildPatchBody,
  changeRules,
  isSyncBookkeepingOnly,
  newRowRules,
  type RequestBody,
  sentInstant,
  toRequestBody,
} from '../request-body';
import type { UploadOp } from '../upload-contract';
import {
  dispatcherFor,
  DispatcherTerminalError,
  requireOpData,
  textClaim,
  type DispatcherDeps,
} from '../upload-dispatcher';
import { rowPath, sendUploadRequest } from '../upload-request';

const ATTENDANCE = '/employee-attendance';
const clockInRules = newRowRules(employeeAttendance);

const employeeAttendanceDispatcher = dispatcherFor(employeeAttendance, {
  PUT: async (op, deps) => {
    // The signed-in branch is only a default: it stands before the spread, so a branch sent from
    // the row replaces it.
    const body = {
      branchId: textClaim(deps, 'branch_id'),
      ...toRequestBody(requireOpData(op), clockInRules),
      id: op.id,
    };
    await sendUploadRequest(op, deps, 'POST', `${ATTENDANCE}/clock-in`, body);
  },
  PATCH: async (op, deps) => {
    const columns = requireOpData(op);
    // Must come before the check of `clock_out`, or an update of bookkeeping alone would be
    // refused and take its whole transaction with it.
    if (isSyncBookkeepingOnly(columns)) return;
    const { clock_out: clockOut, notes } = columns;
    // The terminal error sets the transaction aside instead of retrying it, since a retry would
    // find the same columns.
    if (typeof clockOut !== 'string' || clockOut === '')
      throw new DispatcherTerminalError(
        `[employee-attendance dispatcher] PATCH sin clock_out no soportado — la asistencia solo se edita vía clock-out (op ${op.id}, keys: ${Object.keys(columns).join(',')})`,
      );
    // Null or empty notes leave the key out altogether.
    const body = { clockOut: sentInstant(clockOut), ...(notes && { notes }) };
    await sendUploadRequest(op, deps, 'POST', `${rowPath(ATTENDANCE, op)}/clock-out`, body);
  },
  DELETE: (op, deps) => sendUploadRequest(op, deps, 'DELETE', rowPath(ATTENDANCE, op)),
});

const CONFIG = '/attendance-config';
const [newConfigRules, changedConfigRules] = [newRowRules(attendanceConfig), changeRules(attendanceConfig)];

/** Sends the settings without a holiday pay that the server would refuse together with all the rest. */
const sendConfig =
  (bodyOf: (op: UploadOp, deps: DispatcherDeps) => RequestBody | null) =>
  async (op: UploadOp, deps: DispatcherDeps): Promise<void> => {
    const { holiday_multiplier: multiplier, ...others } = requireOpData(op);
    // Null is not wrong. The negated range also catches text that is no number: `abc` gives NaN,
    // for which both comparisons are false. 1 and 3 themselves pass, 3.5 doesn't.
    const isWrong = multiplier != null && !(Number(multiplier) >= 1 && Number(multiplier) <= 3);
    // Works on a copy, so the original operation is still there for the report.
    const body = bodyOf(isWrong ? { ...op, opData: others } : op, deps);
    // An update that held only a multiplier of 5 has no columns left, so it sends nothing and ends
    // with just the report below.
    if (body) await sendUploadRequest(op, deps, 'POST', CONFIG, body);
    // Reported after the request: if that fails, the error leaves first and no loss is claimed for
    // an attempt that will be repeated.
    if (isWrong)
      reportDrop(op, deps, 'FIELD_STRIPPED', 'multiplicador', 'se quitó holiday_multiplier: fuera de [1, 3] (E2-65)');
  };

const attendanceConfigDispatcher = dispatcherFor(attendanceConfig, {
  PUT: sendConfig((op) => ({ ...toRequestBody(requireOpData(op), newConfigRules), id: op.id })),
  // The gym has one row, into which the server merges what it receives.
  PATCH: sendConfig((op, deps) => buildPatchBody(op, deps, changedConfigRules)),
  DELETE: (op, deps) => sendUploadRequest(op, deps, 'DELETE', CONFIG),
});

export default [employeeAttendanceDispatcher, attendanceConfigDispatcher];
