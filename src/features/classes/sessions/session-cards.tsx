/** What a calendar has no room to tell of a session: a card beside the one under the pointer or with the focus. */
import { type ReactNode, type SyntheticEvent, useEffect, useRef, useState } from 'react';
import { Tooltip, TooltipContent } from '@/common/ui/overlays/tooltip';
import { classTypeLabel, locationLabel } from '@/features/classes/templates/public/class-labels';
import type { ClassSession } from './public/class-sessions';

const DELAY_MS = 200;

interface SessionCardsProps {
  sessions: readonly ClassSession[];
  /** Other sessions are being read. */
  isBusy: boolean;
  /** Each session's element names it in `data-session`. */
  children: ReactNode;
}

/** One card for all of them: a card for each would make every change of week slow. */
export function SessionCards({ sessions, isBusy, children }: SessionCardsProps) {
  const [{ session, element, open }, setCard] = useState({
    session: null as ClassSession | null,
    element: null as Element | null,
    open: false,
  });
  const current = useRef<Element | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  const close = () => {
    current.current = null;
    clearTimeout(timer.current);
    setCard((card) => (card.open ? { ...card, open: false } : card));
  };
  const follow = ({ target }: SyntheticEvent) => {
    const next = (target as Element).closest<HTMLElement>('[data-session]');
    if (next === current.current) return;
    close();
    current.current = next;
    const found = next && sessions.find(({ id }) => id === next.dataset.session);
    if (found) timer.current = setTimeout(() => setCard({ session: found, element: next, open: true }), DELAY_MS);
  };

  return (
    <div
      aria-busy={isBusy || undefined}
      // Late enough that a quick read doesn't flicker.
      className="transition-opacity aria-busy:opacity-60 aria-busy:delay-200"
      onPointerOver={follow}
      onPointerLeave={close}
      onFocus={follow}
      onBlur={close}
      onClickCapture={close}
    >
      {children}
      <Tooltip open={open} onOpenChange={(next) => next || close()}>
        <TooltipContent side="right" anchor={element}>
          {session && <SessionCard session={session} />}
        </TooltipContent>
      </Tooltip>
    </div>
  );
}

function SessionCard({ session }: { session: ClassSession }) {
  const { className, instructorName, startTime, endTime, currentEnrollment, maxCapacity, isFull } = session;
  const lines = [
    ['Instructor:', instructorName],
    ['Horario:', `${startTime} - ${endTime}`],
    ['Capacidad:', `${currentEnrollment}/${maxCapacity}${isFull ? ' (Lleno)' : ''}`],
    ['Sucursal:', session.branchName],
    ['Ubicación:', locationLabel(session.location)],
    ['Tipo:', classTypeLabel(session.classType)],
  ] as const;
  return (
    <div className="py-1 tabular-nums">
      <p className="font-semibold">{className}</p>
      {lines.map(
        ([name, value]) =>
          value && (
            <p key={name}>
              <span className="text-secondary">{name}</span> {value}
            </p>
          ),
      )}
    </div>
  );
}
