/** The parts of the access alert that other features supply, through the frame that mounts it. */
import type { ComponentType } from 'react';
import type { ReturnLoanDialogProps } from '@/features/facilities/loans/public/return-loan-dialog';
import type { EmployeeAccessInfo } from '@main/bridge/types/door.types';

interface AttendancePanelProps {
  employeeInfo: EmployeeAccessInfo;
  /** An entry is registered with the time of the first pass that nobody answered, an exit with that of the last. */
  accessTime: string;
  exitTime: string;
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
