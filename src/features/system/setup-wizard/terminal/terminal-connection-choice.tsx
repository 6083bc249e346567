/** The first question of the terminal step: where its cable goes. */
import { Cable, Router } from 'lucide-react';
import { Badge } from '@/common/ui/display/badge';
import type { ConnectionMode } from '@main/bridge/types/terminals.types';
import { useOnboardingStore } from '../onboarding-store';
import { TerminalPhaseCard } from './terminal-phase-card';

/**
 * The order matters: the closing hint tells an unsure person to pick "la primera", so the direct
 * cable must stay on top. The badge and the initial focus follow the mode instead, and would move
 * along with it. The const assertion keeps each mode a literal, which lets it be passed on as a
 * ConnectionMode.
 */
const CHOICES = [
  {
    mode: 'direct',
    Icon: Cable,
    title: 'Con un cable directo a esta computadora',
    text: 'El cable del terminal llega a un puerto de red de esta PC (normalmente el adaptador USB del kit). Es lo más sencillo y no depende del internet del gimnasio.',
  },
  {
    mode: 'lan',
    Icon: Router,
    title: 'A la red del gimnasio',
    text: 'El cable del terminal llega al router o al switch, igual que las computadoras. Útil si más de una PC debe usar el terminal.',
  },
] as const;

/**
 * Only reports the chosen mode; nothing is stored here, and what comes next is up to the caller. A
 * click on a card is the whole answer, so there is no separate button to continue.
 */
export function TerminalConnectionChoice({ onChoose }: { onChoose: (mode: ConnectionMode) => void }) {
  // Going back from this first question leaves the terminal step altogether, for 'station', so it
  // needs the wizard's store rather than the terminal's setup.
  const goToStep = useOnboardingStore((store) => store.goToStep);
  return (
    <TerminalPhaseCard
      title="Terminal de control de acceso"
      description="El torniquete Hikvision valida membresías con rostro o huella y abre la puerta. Primero dinos cómo lo conectaste."
      onBack={() => goToStep('station')}
    >
      <div className="flex flex-col gap-3">
        {CHOICES.map(({ mode, Icon, title, text }) => (
          <button
            key={mode}
            type="button"
            autoFocus={mode === 'direct'}
            onClick={() => onChoose(mode)}
            className="flex items-start gap-3 rounded-card border border-line-strong bg-control p-4 text-left hover:bg-hovered"
          >
            <Icon aria-hidden className="size-5 shrink-0 text-accent-tone" />
            <span className="flex flex-col gap-0.5">
              <span className="flex items-center gap-2 text-lg font-medium">
                {title} {mode === 'direct' && <Badge color="blue">Recomendado</Badge>}
              </span>
              <span className="text-sm text-secondary">{text}</span>
            </span>
          </button>
        ))}
        <p className="text-sm text-secondary">
          Si no estás seguro: mira dónde termina el cable que sale del terminal. Si llega a esta computadora, elige la
          primera.
        </p>
      </div>
    </TerminalPhaseCard>
  );
}
