/** How each table's local changes reach the server. A table that isn't here, and no inline child, has no way there. */
import type { UploadDispatcher } from '../upload-dispatcher';
import { attendanceConfigDispatcher, employeeAttendanceDispatcher } from './attendance.dispatcher';
import {
  cashPayrollPayoutsDispatcher,
  cashRegisterSessionsDispatcher,
  cashRegisterTransactionsDispatcher,
} from './cash-register.dispatcher';
import { classSessionsDispatcher } from './class-sessions.dispatcher';
import { gymAccessLogsDispatcher } from './gym-access-logs.dispatcher';
import { gymChallengeWinnersDispatcher } from './gym-challenge-winners.dispatcher';
import { inventoryCountsDispatcher } from './inventory-counts.dispatcher';
import { maintenanceOrderCostsDispatcher, maintenanceOrdersDispatcher } from './maintenance-orders.dispatcher';
import { membersDispatcher, usersDispatcher } from './members.dispatcher';
import { plainDispatchers } from './plain-tables';
import { productCostsDispatcher, productsDispatcher } from './products.dispatcher';
import { refusingDispatchers } from './refused-tables';
import { salePaymentsDispatcher, salesDispatcher } from './sales.dispatcher';

export const uploadDispatchers: readonly UploadDispatcher[] = [
  usersDispatcher,
  membersDispatcher,
  gymAccessLogsDispatcher,
  salesDispatcher,
  salePaymentsDispatcher,
  cashRegisterSessionsDispatcher,
  cashRegisterTransactionsDispatcher,
  cashPayrollPayoutsDispatcher,
  productsDispatcher,
  productCostsDispatcher,
  inventoryCountsDispatcher,
  classSessionsDispatcher,
  employeeAttendanceDispatcher,
  attendanceConfigDispatcher,
  gymChallengeWinnersDispatcher,
  maintenanceOrdersDispatcher,
  maintenanceOrderCostsDispatcher,
  ...plainDispatchers,
  ...refusingDispatchers,
];

/** By exact name: letter case counts. */
export const dispatchersByTable: ReadonlyMap<string, UploadDispatcher> = new Map(
  uploadDispatchers.map((dispatcher) => [dispatcher.table, dispatcher]),
);
