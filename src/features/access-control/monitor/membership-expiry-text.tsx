/** How long a membership still runs. In the monitor its last day already reads as expired. */
import type { DayString } from '@/common/days/calendar-days';
import { daysUntilExpiry } from '@/common/rules/membership/membership-verdict';
import { daysLeftTone, shortSpanishDate, TONE_CLASSES } from '../events/access-texts';

interface MembershipExpiryTextProps {
  expiresAt: string | null;
  today: DayString;
  /** For the large card, the recent list or the filter dialog. */
  form: 'full' | 'compact' | 'days';
}

export function MembershipExpiryText({ expiresAt, today, form }: MembershipExpiryTextProps) {
  if (!expiresAt) return form === 'compact' ? <span>Sin membresía</span> : null;
  const days = daysUntilExpiry(expiresAt, today);
  if (days === null) return null;
  const [date, tone] = [shortSpanishDate(expiresAt), TONE_CLASSES[daysLeftTone(days)]];
  if (form === 'compact') return <span className={tone}>{days > 0 ? `${date} (${days}d)` : 'Vencida'}</span>;
  if (form === 'days') return <span className={tone}>{days > 0 ? `Vence en ${days}d` : 'Membresía vencida'}</span>;
  return (
    <div>
      <p className="text-secondary">Vence: {date}</p>
      <p className={`font-display text-2xl font-semibold ${tone}`}>{days > 0 ? `${days} días restantes` : 'Vencida'}</p>
    </div>
  );
}
