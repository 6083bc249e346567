/** The card of one phase of the terminal step, from which the step can be left for later. */
import type { ComponentProps } from 'react';
import { Button } from '@/common/ui/controls/button';
import { FoundTerminals } from '@/features/access-control/public/found-terminals';
import { useOnboardingStore } from '../onboarding-store';
import { WizardStepCard } from '../wizard-step-card';
import type { TerminalSetup } from './use-terminal-setup';

interface TerminalPhaseCardProps extends ComponentProps<typeof WizardStepCard> {
  /** Nothing is left to configure later. */
  isDone?: boolean;
}

export function TerminalPhaseCard({ isDone, actions, ...card }: TerminalPhaseCardProps) {
  const advance = useOnboardingStore((store) => store.advance);
  return (
    <WizardStepCard
      {...card}
      actions={
        <>
          {!isDone && (
            <Button variant="neutral" outline disabled={card.isBusy} onClick={() => advance('terminal', 'skipped')}>
              Configurar después
            </Button>
          )}
          {actions}
        </>
      }
    />
  );
}

/** What the searches of either cabling found. */
export const FoundList = ({ setup: { found, goToCredentials } }: { setup: TerminalSetup }) => (
  <FoundTerminals
    addresses={found.map(({ ip }) => ip)}
    pickLabel="Usar este"
    onPick={(address) => goToCredentials(found.find(({ ip }) => ip === address)!)}
  />
);
