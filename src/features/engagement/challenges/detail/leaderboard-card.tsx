/** Who leads a challenge, as the member app reports it. */
import { WifiOff } from 'lucide-react';
import type { LeaderboardEntry, NuboChallenge, NuboLeaderboard } from '@/common/rules/challenges/challenge-rules';
import { labelOf } from '@/common/text/codes';
import { countOf, formatCount } from '@/common/text/counts';
import { Avatar } from '@/common/ui/display/avatar';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Notice, type NoticeProps } from '@/common/ui/feedback/notice';
import { ProgressBar } from '@/common/ui/feedback/progress-bar';
import { type Challenge, hasDeliveryFailed, METRIC_LABELS, placeOf } from '../records/challenge';
import { useNuboLeaderboard } from './use-app-challenge';

interface LeaderboardCardProps {
  challenge: Challenge;
  /** Undefined until the app has answered. */
  isAppAvailable: boolean | undefined;
  /**
   * Undefined for a draft, before the answer, and when the app does not list the challenge;
   * `noticeFor` tells these apart.
   */
  inApp: NuboChallenge | undefined;
}

/**
 * Reached only when the app has answered and does not list the challenge. The delivery status then
 * gives the reason: still on its way, delivered but no longer listed, or failed.
 */
function whyNotInApp(challenge: Challenge): NoticeProps {
  const delivery = challenge.nuboDeliveryStatus;
  if (delivery === 'pending') return { title: 'Enviando el reto a la app…' };
  if (!hasDeliveryFailed(challenge))
    return {
      title: 'La app no reporta este reto ahora mismo (puede estar cancelado o haber terminado hace más de 30 días).',
    };
  // Only failed deliveries get this far. `no_partner` has its own text and every other failure
  // shares the second one.
  const cause =
    delivery === 'no_partner'
      ? 'El gimnasio no tiene integración activa con la app.'
      : 'La app rechazó el reto o se agotaron los reintentos.';
  return { title: 'Este reto no llegó a la app.', description: `${cause} Los socios no pueden verlo ni participar.` };
}

/** What stands in place of the standings. */
function noticeFor({ challenge, isAppAvailable, inApp }: LeaderboardCardProps): NoticeProps | null {
  // Has to come first: the app is not asked about a draft, so availability stays undefined and the
  // next check would leave the card blank for good.
  if (challenge.status === 'DRAFT') return { title: 'El reto aún no se publica — sin participación todavía.' };
  // No notice while waiting. There is no matched challenge yet either, so the card body stays
  // empty at its minimum height and no wrong reason flashes up.
  if (isAppAvailable === undefined) return null;
  if (!isAppAvailable)
    return { icon: <WifiOff aria-hidden />, title: 'Clasificación no disponible por ahora (sin conexión con Nubo).' };
  // Must follow the availability check, since without a connection a missing challenge says
  // nothing about its delivery.
  if (!inApp) return whyNotInApp(challenge);
  // Any status but `scheduled` leaves room for the standings, including `closed`, which the card
  // marks as preliminary in its header.
  if (inApp.status !== 'scheduled') return null;
  return {
    title: 'Recibido por la app ✓',
    description: 'Los socios ya lo verán cuando empiece. La clasificación aparece en cuanto arranque el reto.',
  };
}

export function LeaderboardCard(props: LeaderboardCardProps) {
  const { challenge, inApp } = props;
  // The id is undefined until the challenge is matched, and no leaderboard is requested until
  // then.
  const { data: board } = useNuboLeaderboard(inApp?.id);
  // A notice takes the place of the standings even if a board is at hand. Without a notice, a
  // board still loading or unavailable shows nothing.
  const notice = noticeFor(props);
  // Lowercased because it follows a number, as in "1,500 asistencias".
  const unit = labelOf(METRIC_LABELS, challenge.metric).toLowerCase();
  return (
    <Card>
      <CardHeader>
        <CardTitle>Clasificación</CardTitle>
        {inApp && (
          <CardDescription>{countOf(inApp.participantsCount, 'participante', 'participantes')}</CardDescription>
        )}
        {inApp?.status === 'closed' && (
          <p className="w-full text-sm text-warning">
            Reto terminado — clasificación preliminar (liquidación pendiente)
          </p>
        )}
      </CardHeader>
      <CardContent className="min-h-40 pt-2">
        {notice && <Notice {...notice} />}
        {!notice && board?.available && board.kind === 'individual' && <Standings entries={board.top} unit={unit} />}
        {!notice && board?.available && board.kind === 'collective' && board.collective && (
          <CollectiveProgress {...board.collective} unit={unit} />
        )}
      </CardContent>
    </Card>
  );
}

/**
 * Serves the individual board and the top contributors of a collective one. Rows are keyed by
 * position, so nothing here relies on ranks being unique, and they appear in the order received.
 */
function Standings({ entries, unit }: { entries: readonly LeaderboardEntry[]; unit: string }) {
  // Reached from the individual board only; the collective view leaves out its list when it is
  // empty.
  if (entries.length === 0) return <Notice title="Nadie ha registrado avance todavía." />;
  return (
    <ol className="divide-y divide-line">
      {entries.map((entry, index) => (
        <LeaderboardEntryRow key={index} entry={entry} unit={unit} />
      ))}
    </ol>
  );
}

/**
 * The place is the entry's own rank, not its position in the list. The initials are the first two
 * characters of the name: "ana" gives "AN".
 */
const LeaderboardEntryRow = ({ entry, unit }: { entry: LeaderboardEntry; unit: string }) => (
  <li className="flex h-10 items-center gap-3">
    <span className="w-7 text-center text-secondary tabular-nums">{placeOf(entry.rank)}</span>
    <Avatar src={entry.avatarUrl} initials={entry.displayName.slice(0, 2).toUpperCase()} />
    <span className="min-w-0 flex-1 truncate font-medium">{entry.displayName}</span>
    <span className="tabular-nums">
      {formatCount(entry.value)} <span className="text-secondary">{unit}</span>
    </span>
  </li>
);

/**
 * The figures are shown as they come, while the bar is kept within 100: 30 of 40 gives 75, and
 * 1500 of 100 gives 1500, cut to 100. The divisor is at least 1, so a goal of 0 does not divide by
 * zero: 5 of 0 gives 500, again cut to 100.
 */
function CollectiveProgress(props: NonNullable<NuboLeaderboard['collective']> & { unit: string }) {
  const { current, goal, contributorsCount, topContributors, unit } = props;
  return (
    <div className="flex flex-col gap-2">
      <div className="flex items-baseline justify-between gap-3">
        <p>
          <span className="font-display text-xl font-semibold tabular-nums">
            {formatCount(current)} / {formatCount(goal)}
          </span>{' '}
          {unit}
        </p>
        <p className="text-sm text-secondary">{contributorsCount} contribuidores</p>
      </div>
      <ProgressBar aria-label="Avance del reto" value={Math.min(100, (current / Math.max(1, goal)) * 100)} />
      {topContributors.length > 0 && (
        <>
          <h3 className="pt-2 text-sm font-medium text-secondary">Top contribuidores</h3>
          <Standings entries={topContributors} unit={unit} />
        </>
      )}
    </div>
  );
}
