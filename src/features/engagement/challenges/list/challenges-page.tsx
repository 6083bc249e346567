/** The gym's challenges, the latest first. */
import { Plus, Trophy } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { useGymContext } from '@/common/session/use-gym-context';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { DataView } from '@/common/ui/feedback/data-view';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import type { Challenge } from '../records/challenge';
import { useGymChallenges, usePendingPrizesByChallenge } from '../records/use-challenges';
import { ChallengeConfirmation, type ChallengeQuestion } from './challenge-confirmation';
import { ChallengeFormDialog } from './challenge-form-dialog';
import { ChallengeItem } from './challenge-item';

/**
 * The reads are in a component of their own, so they don't start unless the guard renders it.
 */
export const ChallengesPage = () => (
  <PermissionGuard
    access="challenges"
    fallback={
      <PermissionDenied
        subtitle="No tienes permisos para ver los retos del gimnasio"
        description="Necesitas permisos de lectura en el módulo de Retos para acceder a esta sección."
      />
    }
  >
    <Challenges />
  </PermissionGuard>
);

/**
 * Holds one form and one confirmation for the whole list. A row's action decides which opens:
 * editing shows the form, the others the question. The write then goes through the dialog's own
 * hooks, and the page shows the result when its reads change.
 */
function Challenges() {
  const { gymId } = useGymContext();
  const challenges = useGymChallenges(gymId);
  // Undefined while loading and after a failed read. Once it is there, a challenge without an
  // entry counts as 0 in its row, which enables the delete button. The confirmation gets the
  // missing entry as undefined instead, so that it can ask the app for winners not yet recorded
  // here.
  const pending = usePendingPrizesByChallenge(gymId).data;
  // One tick for the whole list: the offered buttons change as challenges begin or end, without a
  // reload.
  const now = useClockTick();
  // Null is a subject too, and stands for a new challenge. Whether the dialog is open is therefore
  // a separate value in `form.dialog`.
  const form = useDialogFor<Challenge | null>();
  // Keeps the action together with its challenge, since the confirmation needs both. Until a first
  // question is asked there is no subject, and the confirmation isn't rendered.
  const question = useDialogFor<ChallengeQuestion>();
  const create = () => form.show(null);

  return (
    <Page>
      <PageHeader
        title="Retos del Gimnasio"
        subtitle="Configura los retos que ven tus socios en la app"
        actions={[{ label: 'Nuevo reto', icon: <Plus aria-hidden />, access: 'challenges.create', onClick: create }]}
      />
      <Card className="overflow-hidden">
        <DataView
          read={challenges}
          what="los retos"
          className="min-h-56 p-4"
          empty={{
            icon: <Trophy aria-hidden />,
            title: 'Sin retos',
            description: 'Crea tu primer reto para motivar a tus socios.',
            action: (
              <PermissionGuard access="challenges.create">
                <Button variant="neutral" onClick={create}>
                  Crear primer reto
                </Button>
              </PermissionGuard>
            ),
          }}
        >
          {(found) => (
            <ul className="divide-y divide-line">
              {found.map((challenge) => (
                <ChallengeItem
                  key={challenge.id}
                  challenge={challenge}
                  now={now}
                  pendingPrizes={pending && (pending.get(challenge.id) ?? 0)}
                  onAction={(action) =>
                    action === 'edit' ? form.show(challenge) : question.show({ action, challenge })
                  }
                />
              ))}
            </ul>
          )}
        </DataView>
      </Card>
      <ChallengeFormDialog {...form.dialog} challenge={form.subject} />
      {question.subject && (
        <ChallengeConfirmation
          {...question.dialog}
          {...question.subject}
          pendingPrizes={pending?.get(question.subject.challenge.id)}
        />
      )}
    </Page>
  );
}
