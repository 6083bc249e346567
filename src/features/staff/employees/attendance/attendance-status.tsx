/** The stored states of a shift. */
import { Status, type StatusTone } from '@/common/ui/display/status';

interface StatusLook {
  label: string;
  tone: StatusTone;
  /** Of its day in the calendar, also of today's. The selected day keeps the look of a selected one. */
  dayClass: string;
}

export const ATTENDANCE_STATUSES: Readonly<Record<string, StatusLook>> = {
  PRESENT: {
    label: 'Presente',
    tone: 'ok',
    dayClass: 'not-aria-selected:[&>button]:bg-success-soft! not-aria-selected:[&>button]:text-success!',
  },
  LATE: {
    label: 'Retardo',
    tone: 'warning',
    dayClass: 'not-aria-selected:[&>button]:bg-warning-soft! not-aria-selected:[&>button]:text-warning!',
  },
  ABSENT: {
    label: 'Falta',
    tone: 'danger',
    dayClass: 'not-aria-selected:[&>button]:bg-danger-soft! not-aria-selected:[&>button]:text-danger!',
  },
  AUTO_CLOSED: {
    label: 'Cierre automático',
    tone: 'accent',
    dayClass: 'not-aria-selected:[&>button]:bg-accent-soft! not-aria-selected:[&>button]:text-accent-tone!',
  },
};

export function AttendanceStatus({ status, tinted }: { status: string; tinted?: boolean }) {
  const { label, tone } = ATTENDANCE_STATUSES[status] ?? { label: status, tone: 'off' as const };
  return (
    <Status tone={tone} tinted={tinted}>
      {label}
    </Status>
  );
}
