/** Says that the members hear from the gym by themselves, so that nobody writes to them twice. */
import { BellRing } from 'lucide-react';
import type { ReactNode } from 'react';
import { useAutomaticNotices, useDisponibilidadDeAvisos } from '@/features/people/notices/public/use-automatic-notices';

/**
 * Shared look of both notes; the exported ones decide whether there is anything to say.
 */
const AutomaticNoticeNote = ({ children }: { children: ReactNode }) => (
  <p className="flex w-full items-center gap-1.5 text-xs text-secondary">
    <BellRing aria-hidden className="size-3.5 shrink-0" />
    {children}
  </p>
);

/**
 * Needs two things at once: the reminder switched on, and an availability that accepts it. While
 * the availability is not there yet the note stays out, so it promises nothing too early.
 */
export function RenewalReminderNote() {
  const { membershipReminder } = useAutomaticNotices();
  const { disponibilidad } = useDisponibilidadDeAvisos();
  if (!membershipReminder || !disponibilidad?.acceptsRenewalReminder) return null;
  return (
    <AutomaticNoticeNote>
      Los socios con Nubo ya reciben un recordatorio automático 3 días antes y el día que vence.
    </AutomaticNoticeNote>
  );
}

/**
 * Same double condition as the renewal note, but with its own switch and its own availability
 * flag, so either note can appear without the other.
 */
export function BirthdayGreetingNote() {
  const { birthdayGreeting } = useAutomaticNotices();
  const { disponibilidad } = useDisponibilidadDeAvisos();
  if (!birthdayGreeting || !disponibilidad?.acceptsBirthdayGreeting) return null;
  return <AutomaticNoticeNote>Los socios con Nubo ya reciben una felicitación automática.</AutomaticNoticeNote>;
}
