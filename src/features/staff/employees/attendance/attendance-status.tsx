/** The stored states of a shift. */
import { Status, type StatusTone } from '@/common/ui/display/status';

interface StatusLook {
  label: string;
  tone: StatusTone;
  /** Of its day in the calendar. */
  dayClass: string;
}

export const ATTENDANCE_STATUSES: Readonly<Record<string, StatusLook>> = {
  PRESENT: { label: 'Presente', tone: 'ok', dayClass: '[&>button]:bg-success-soft [&>button]:text-success' },
  LATE: { label: 'Retardo', tone: 'warning', dayClass: '[&>button]:bg-warning-soft [&>button]:text-warning' },
  ABSENT: { label: 'Falta', tone: 'danger', dayClass: '[&>button]:bg-danger-soft [&>button]:text-danger' },
  AUTO_CLOSED: {
    label: 'Cierre automático',
    tone: 'accent',
    dayClass: '[&>button]:bg-accent-soft [&>button]:text-accent-tone',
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
