/** The door's alert with the panels of the features that it can't import itself. */
import { AccessAlertModal } from '@/features/access-control/public/access-alert-modal';
import { ReturnLoanDialog } from '@/features/facilities/loans/public/return-loan-dialog';
import { AttendanceCheckerPanel } from '@/features/staff/attendance/public/attendance-panel';

const SLOTS = { AttendancePanel: AttendanceCheckerPanel, LoanReturnDialog: ReturnLoanDialog };

export const DoorAlert = () => <AccessAlertModal slots={SLOTS} />;
