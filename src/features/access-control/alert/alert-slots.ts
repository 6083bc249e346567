/** The parts of the access alert that other features supply. Its tests put simple ones in their place. */
import type { ComponentType } from 'react';
import { ReturnLoanDialog, type ReturnLoanDialogProps } from '@/features/facilities/loans/public/return-loan-dialog';
import { AttendanceCheckerPanel } from '@/features/staff/attendance/public/attendance-panel';
import type { EmployeeAccessInfo } from '@main/bridge/types/door.types';

interface AttendancePanelProps {
  employeeInfo: EmployeeAccessInfo;
  accessTime: string;
  /** Both close the alert. */
  onActionComplete: () => void;
  onSkip: () => void;
  /** While it is busy the alert can't be dismissed, and no other event replaces it. */
  onFlowBusyChange: (isBusy: boolean) => void;
}

export interface AlertSlots {
  AttendancePanel: ComponentType<AttendancePanelProps>;
  LoanReturnDialog: ComponentType<ReturnLoanDialogProps>;
}

export const ALERT_SLOTS: AlertSlots = {
  AttendancePanel: AttendanceCheckerPanel,
  LoanReturnDialog: ReturnLoanDialog,
};
