/** Lets in, one press each, the visitors who have paid. The page places it. */
import { DoorOpen, LoaderCircle, Timer } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { twoDigits } from '@/common/days/clock-times';
import { useRows } from '@/common/replica/use-rows';
import { splitErrorText } from '@/common/rules/access/terminal-error-text';
import { useAuthStore } from '@/common/session/session';
import { mergeClassNames } from '@/common/ui/class-names';
import { toast } from '@/common/ui/feedback/toast';
import { useVisitCredits } from '@/features/sales/records/public/visit-credits';
import { chooseVisitorDoor, noteClosedDoor } from '../visitor-doors';

const HURRY_MS = 30_000;

/** "1:01"; what is left of a second counts as one. */
function formatCountdown(milliseconds: number): string {
  const seconds = Math.max(0, Math.ceil(milliseconds / 1000));
  return `${Math.trunc(seconds / 60)}:${twoDigits(seconds % 60)}`;
}

/** Only a door that opened keeps the entry. */
async function openTurnstile(): Promise<void> {
  const { branchId, paidBy, consumeCredit, addCredits } = useVisitCredits.getState();
  const giveBack = (title: string, description: string) => {
    addCredits(1, branchId, paidBy.at(-1)!);
    toast.error(title, { description });
  };
  if (!consumeCredit()) return void toast.error('No hay entradas disponibles');
  const actorUserId = useAuthStore.getState().user?.id;
  if (!actorUserId)
    return giveBack('No se pudo identificar tu sesión', 'Vuelve a iniciar sesión para activar el torniquete.');
  try {
    const door = await chooseVisitorDoor(branchId);
    const request = { actorUserId, visitaPagada: true, branchId, ...(door && { deviceId: door.id }) };
    const answer = await window.api!.accessControl.openDoor(request);
    if (!answer.success) {
      // A refused user says nothing about the door, and the visitor still stands there.
      if (door && answer.error.code === 'DOOR_OPEN_FAILED') noteClosedDoor(door.id);
      return giveBack(
        'Error al activar torniquete',
        splitErrorText(answer.error.message).message || 'Intente nuevamente',
      );
    }
    if (answer.data.visitaRegistrada === false)
      return void toast.warning('La puerta abrió, pero la entrada no salió en el historial ni en la afluencia', {
        description: 'Avisa a quien administre.',
      });
    const { credits } = useVisitCredits.getState();
    const left = credits === 1 ? 'Quedan 1 entrada disponible' : `Quedan ${credits} entradas disponibles`;
    toast.success('Torniquete activado', { description: door ? `Se abrió «${door.name}». ${left}` : left });
  } catch (error) {
    console.error('Error opening turnstile:', error);
    giveBack('Error al activar torniquete', 'No se pudo comunicar con el dispositivo');
  }
}

/** A colleague's sale is only in the table without amounts. */
const CANCELLED_SALES = ['sales', 'sales_public']
  .map((table) => `SELECT id FROM ${table} WHERE id IN (SELECT value FROM json_each(?)) AND +status = 'CANCELLED'`)
  .join(' UNION ');

/** Takes back the entries of sales that any desk has cancelled. False until the first answer. */
function useCancelledVisits(): boolean {
  const paidBy = useVisitCredits((state) => state.paidBy);
  const sales = JSON.stringify([...new Set(paidBy)]);
  const { data, error } = useRows<{ id: string }>(['cancelled-visits', sales], CANCELLED_SALES, [sales, sales], {
    keepPrevious: true,
  });
  // Also when the entries change: one of them may come back from a door that stayed closed.
  useEffect(() => data?.forEach(({ id }) => useVisitCredits.getState().takeBackCredits(id)), [data, paidBy]);
  // Who has paid gets in, also while the sales can't be read.
  return data !== undefined || error !== null;
}

export function TurnstileCreditButton() {
  const credits = useVisitCredits((state) => state.credits);
  return credits > 0 ? <CreditButton credits={credits} /> : null;
}

function CreditButton({ credits }: { credits: number }) {
  const expiresAt = useVisitCredits((state) => state.expiresAt);
  const isChecked = useCancelledVisits();
  const [isOpening, setIsOpening] = useState(false);
  const now = useClockTick(1000);
  const left = expiresAt === null ? null : expiresAt - now;
  const isLate = left !== null && left < HURRY_MS;
  const Icon = isOpening ? LoaderCircle : DoorOpen;
  return (
    <button
      type="button"
      data-main-action
      disabled={isOpening || !isChecked}
      aria-busy={isOpening || undefined}
      onClick={(event) => {
        // The door may answer between the two clicks of a double click, and one visitor would use up two entries.
        if (event.detail > 1) return;
        setIsOpening(true);
        void openTurnstile().finally(() => setIsOpening(false));
      }}
      className={mergeClassNames(
        'flex h-14 items-center gap-2.5 rounded-full px-5 text-lg font-semibold shadow-float',
        isLate ? 'bg-warning-fill text-on-warning' : 'bg-success-fill text-white',
      )}
    >
      <Icon aria-hidden className={mergeClassNames('size-5', isOpening && 'animate-spin')} />
      <span className="tabular-nums">
        {credits} {credits === 1 ? 'Entrada' : 'Entradas'}
      </span>
      {left !== null && (
        <span className="flex items-center gap-1 text-base tabular-nums">
          <Timer aria-hidden className={mergeClassNames('size-4', isLate && 'animate-pulse')} />
          {formatCountdown(left)}
        </span>
      )}
    </button>
  );
}
