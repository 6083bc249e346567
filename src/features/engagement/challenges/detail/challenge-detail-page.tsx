/** One challenge: how it is set up, who leads it, and its prizes. */
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';
import { labelOf } from '@/common/text/codes';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Fact, Facts } from '@/common/ui/display/facts';
import { DataView } from '@/common/ui/feedback/data-view';
import {
  type Challenge,
  formatChallengeWindow,
  formatGoal,
  KIND_LABELS,
  VALIDATION_LABELS,
} from '../records/challenge';
import { ChallengeStatusBadge } from '../records/challenge-status-badge';
import { useGymChallenge } from '../records/use-challenges';
import { ChallengeWinnersPanel } from './challenge-winners-panel';
import { LeaderboardCard } from './leaderboard-card';
import { matchAppChallenge, useNuboActiveChallenges } from './use-app-challenge';

/**
 * The reads sit in an inner component, so they start only when the guard renders it. The key
 * remounts that component for another id; without it the winners panel would carry over its
 * "already asked" mark and its open dialogs from the previous challenge.
 */
export const ChallengeDetailPage = ({ id }: { id: string }) => (
  <PermissionGuard
    access="challenges.detail"
    fallback={
      <PermissionDenied
        subtitle="No tienes permisos para ver los retos del gimnasio"
        description="Necesitas permisos de lectura en el módulo de Retos."
      />
    }
  >
    <ChallengeDetail key={id} id={id} />
  </PermissionGuard>
);

function ChallengeDetail({ id }: { id: string }) {
  // Supplies the title and the body alike. The header renders while this is still loading, with a
  // generic title until the challenge arrives.
  const read = useGymChallenge(id);
  // False while loading as well as for a draft, so the app is not asked about a challenge it
  // cannot have. It also guards the `read.data!` below: whenever it is true there is data.
  const isSent = Boolean(read.data) && read.data!.status !== 'DRAFT';
  // `active` stays undefined until the app answers, which the leaderboard card tells apart from an
  // answer saying the app is unavailable.
  const { data: active } = useNuboActiveChallenges(isSent);
  // Matched once here and shared: the winners panel needs only the app's status, while the
  // leaderboard card takes the id, status and participant count from it. Undefined means a draft,
  // no answer yet, or a challenge the app does not list.
  const inApp = isSent ? matchAppChallenge(read.data!, active) : undefined;

  return (
    <Page>
      <PageHeader
        title={read.data?.title ?? 'Detalle del reto'}
        subtitle="Configuración y clasificación en vivo"
        backTo={ROUTES.CHALLENGES.LIST}
        backLabel="Volver a Retos"
      />
      <DataView read={read} what="los datos del reto" empty={{ title: 'Reto no encontrado (¿fue eliminado?).' }}>
        {(challenge) => (
          <div className="grid items-start gap-3 lg:grid-cols-2">
            <div className="flex min-w-0 flex-col gap-3">
              <ConfigurationCard challenge={challenge} />
              <ChallengeWinnersPanel challenge={challenge} appStatus={inApp?.status} />
            </div>
            <LeaderboardCard challenge={challenge} isAppAvailable={active?.available} inApp={inApp} />
          </div>
        )}
      </DataView>
    </Page>
  );
}

/**
 * Shows the challenge's own record only, so it reads the same whether or not the app answers. An
 * empty description or prize list leaves out its block. Prizes are keyed by rank, which therefore
 * has to be unique within a challenge.
 */
const ConfigurationCard = ({ challenge }: { challenge: Challenge }) => (
  <Card>
    <CardHeader className="items-center">
      <CardTitle>Configuración</CardTitle>
      <ChallengeStatusBadge status={challenge.status} />
    </CardHeader>
    <CardContent className="py-2">
      {challenge.description && (
        <p className="pb-1 wrap-anywhere whitespace-pre-line text-secondary">{challenge.description}</p>
      )}
      <Facts>
        <Fact name="Métrica:">{formatGoal(challenge)}</Fact>
        <Fact name="Tipo:">{labelOf(KIND_LABELS, challenge.kind)}</Fact>
        <Fact name="Ventana:">{formatChallengeWindow(challenge, 'long')}</Fact>
        <Fact name="Validación:">{labelOf(VALIDATION_LABELS, challenge.requiresValidation)}</Fact>
        {challenge.prizes.length > 0 && (
          <Fact name="Premios">
            {challenge.prizes.map(({ rank, label }) => (
              <p key={rank} className="wrap-anywhere">
                <span className="text-secondary">#{rank}</span> {label}
              </p>
            ))}
          </Fact>
        )}
      </Facts>
    </CardContent>
  </Card>
);
