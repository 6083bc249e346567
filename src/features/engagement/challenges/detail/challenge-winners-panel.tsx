/** A challenge's winners, and the handing out of each prize at the counter. */
import { Ban, RefreshCw } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatInZone } from '@/common/days/date-texts';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { isPreviewActive } from '@/common/preview/preview-writes';
import { hasPassed } from '@/common/rules/challenges/challenge-rules';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Status } from '@/common/ui/display/status';
import { DataView } from '@/common/ui/feedback/data-view';
import { Notice, type NoticeProps } from '@/common/ui/feedback/notice';
import { toast } from '@/common/ui/feedback/toast';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import {
  ASK_FOR_WINNERS,
  type Challenge,
  type ChallengeWinner,
  hasDeliveryFailed,
  placeOf,
} from '../records/challenge';
import { useChallengeWinners } from '../records/use-challenges';
import { useSyncChallengeWinners } from '../records/use-prize-changes';
import { RedeemPrizeDialog, VoidPrizeDialog } from './prize-dialogs';

interface ChallengeWinnersPanelProps {
  challenge: Challenge;
  /** Of the member app's challenge, when the app lists it. */
  appStatus: string | undefined;
}

export function ChallengeWinnersPanel({ challenge, appStatus }: ChallengeWinnersPanelProps) {
  const winners = useChallengeWinners(challenge.id);
  // Governs both the automatic request and the refresh button.
  const { hasAccess: maySync } = usePermissionGuard({ access: 'challenges.detail.sync' });
  // True only after an answer that is settled with zero winners. An unsettled answer with zero
  // sets it back to false, since winners may still come. It lives as long as this panel, so the
  // next opening has to ask again.
  const [hasNoWinners, setNoWinners] = useState(false);
  const sync = useSyncChallengeWinners((answer) => setNoWinners(answer.settled && answer.winners === 0));
  // The redeem dialog is also given this hook's key. A new key remounts it, which it needs because
  // it stays busy after a success.
  const redeeming = useDialogFor<ChallengeWinner>();
  const voiding = useDialogFor<ChallengeWinner>();

  // Judged against the clock tick instead of a time taken at mount, so a challenge can end while
  // the screen is open.
  const hasEnded = hasPassed(challenge.endsAt, useClockTick());
  // All four must hold. An ended, published challenge with one prize qualifies once delivered, but
  // not with delivery status `no_partner`, because the app never had it and nobody could win.
  const expectsPrizes =
    challenge.status !== 'DRAFT' && hasEnded && challenge.prizes.length > 0 && !hasDeliveryFailed(challenge);
  // The app's word is enough by itself: a settled challenge may have winners even where the local
  // record does not lead one to expect them.
  const mayHaveWinners = expectsPrizes || appStatus === 'settled';

  // Once for each opening, so that the counter finds the winners without pressing anything. "Ver como" would refuse it.
  const hasSynced = useRef(false);
  // An effect event reads the current challenge and mutation without making them dependencies of
  // the effect below.
  const syncOnce = useEffectEvent(() => {
    if (hasSynced.current || isPreviewActive()) return;
    // Marked before sending, not after success. When a request fails, `isPending` drops, `isDue`
    // turns true again and the effect reruns; this mark is what stops an endless retry. A preview
    // returns earlier and leaves it unset.
    hasSynced.current = true;
    sync.mutate(challenge.id);
  });
  // While the winners are loading, `data?.length` is undefined and not 0, so nothing is asked
  // before the local rows are known to be empty.
  const isDue = maySync && mayHaveWinners && winners.data?.length === 0 && !sync.isPending;
  useEffect(() => {
    if (isDue) syncOnce();
  }, [isDue]);

  // Without winners the failure stands in their place.
  const refresh = () =>
    sync.mutateAsync(challenge.id).catch((error: Error) => winners.data?.length && toast.error(error.message));

  // The order decides which text wins. A running request hides the earlier outcome, and a failure
  // comes before the remembered "no winners", so a lost connection is not shown as an empty
  // podium. The last case is left for someone who may sync, whose winners are expected but have
  // not arrived.
  function whyNoWinners(): NoticeProps {
    if (sync.isPending) return { title: 'Consultando ganadores en la app…' };
    if (sync.error)
      return {
        title: 'No se pudieron consultar los ganadores.',
        description: 'Es un problema de conexión con la app, no significa que no haya premios. Vuelve a intentarlo.',
      };
    if (hasNoWinners) return { title: 'Este reto se liquidó sin ganadores: nadie alcanzó la meta.' };
    if (!expectsPrizes) return { title: 'La app aún no reporta ganadores para este reto.' };
    // Without the permission there is no refresh button, so the text must not send the reader to
    // it.
    if (!maySync) return { title: ASK_FOR_WINNERS };
    return {
      title: 'Premios pendientes de recibir',
      description: `Este reto terminó y ofrecía ${countOf(challenge.prizes.length, 'premio', 'premios')}. Usa el botón de actualizar para traer a los ganadores desde la app.`,
    };
  }

  // Stands after all the hooks, which must run on every render. Existing winners or a read error
  // keep the card even when no prizes are expected; otherwise the card stays away, also while
  // loading.
  if (!winners.data?.length && !winners.error && !mayHaveWinners) return null;
  return (
    <Card>
      <CardHeader className="items-center justify-between">
        <CardTitle>Ganadores y canje</CardTitle>
        {maySync && (
          <IconButton
            className="-my-1"
            label="Actualizar ganadores desde Nubo"
            disabled={sync.isPending}
            icon={<RefreshCw aria-hidden className={sync.isPending ? 'animate-spin' : undefined} />}
            onClick={refresh}
          />
        )}
      </CardHeader>
      <CardContent className="py-2">
        <DataView read={winners} what="los ganadores" empty={<Notice {...whyNoWinners()} />}>
          {(rows) => (
            <ol className="divide-y divide-line">
              {rows.map((winner) => (
                <WinnerRow key={winner.id} winner={winner} onRedeem={redeeming.show} onVoid={voiding.show} />
              ))}
            </ol>
          )}
        </DataView>
      </CardContent>
      {redeeming.subject && <RedeemPrizeDialog key={redeeming.key} {...redeeming.dialog} winner={redeeming.subject} />}
      {voiding.subject && <VoidPrizeDialog {...voiding.dialog} winner={voiding.subject} />}
    </Card>
  );
}

/**
 * Voided is tested first, so it wins if a row carries both marks. With neither, the prize is
 * pending.
 */
function PrizeState({ winner }: { winner: ChallengeWinner }) {
  const zone = useGymTimeZone();
  if (winner.voidedAt) return <Status tone="danger">Anulado</Status>;
  if (!winner.redeemedAt) return <Status tone="warning">Pendiente de entrega</Status>;
  // A mark that cannot be read as a time still counts as delivered and shows a dash in place of
  // the time.
  const at = leerMarcaDeTiempo(winner.redeemedAt);
  const time = at
    ? formatInZone(at, { day: '2-digit', month: 'short', hour: '2-digit', minute: '2-digit' }, zone)
    : '—';
  return <Status>Entregado · {time}</Status>;
}

interface WinnerRowProps {
  winner: ChallengeWinner;
  onRedeem: (winner: ChallengeWinner) => void;
  onVoid: (winner: ChallengeWinner) => void;
}

/**
 * The actions disappear as soon as either mark is set, so a delivered prize offers no voiding and
 * a voided one no delivery. Each button has its own permission, so someone may see just one of
 * them.
 */
const WinnerRow = ({ winner, onRedeem, onVoid }: WinnerRowProps) => (
  <li className="flex items-center gap-2 py-2">
    <div className="min-w-0 flex-1">
      <div className="flex flex-wrap items-center gap-x-2">
        <span className="truncate font-medium">
          {placeOf(winner.rank)} @{winner.displayName}
        </span>
        <PrizeState winner={winner} />
      </div>
      <p className="text-sm wrap-anywhere text-secondary">
        {winner.prize} · {/* Whole on its line, to be compared with the member's. */}
        <code className="inline-block font-mono text-main">{winner.redemptionCode}</code>
      </p>
    </div>
    {!winner.redeemedAt && !winner.voidedAt && (
      <>
        <PermissionGuard access="challenges.detail.redeem">
          <Button variant="neutral" size="small" onClick={() => onRedeem(winner)}>
            Marcar entregado
          </Button>
        </PermissionGuard>
        <PermissionGuard access="challenges.detail.void">
          <IconButton
            variant="danger"
            label="Anular este premio"
            icon={<Ban aria-hidden />}
            onClick={() => onVoid(winner)}
          />
        </PermissionGuard>
      </>
    )}
  </li>
);
