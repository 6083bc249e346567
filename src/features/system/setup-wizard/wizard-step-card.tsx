/** The card of one step, and its main action. */
import { ArrowLeft } from 'lucide-react';
import { useEffect, useId, useRef, type ReactNode } from 'react';
import { Button, type ButtonProps } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';

interface WizardStepCardProps {
  title: string;
  description?: string;
  onBack?: () => void;
  /** Something is being changed: the step can't be left. */
  isBusy?: boolean;
  /** At the right of its foot. */
  actions?: ReactNode;
  children?: ReactNode;
}

export function WizardStepCard({ title, description, onBack, isBusy, actions, children }: WizardStepCardProps) {
  const titleId = useId();
  const heading = useRef<HTMLHeadingElement>(null);
  // What had the focus went with the card before. Left to itself, it would fall on "Configurar después".
  useEffect(() => {
    if (isFocusFree()) heading.current?.focus();
  }, []);
  return (
    <Card
      aria-labelledby={titleId}
      className="transition-[opacity,translate] duration-200 starting:translate-y-3 starting:opacity-0"
    >
      <div className="flex flex-col gap-5 p-6">
        <header className="flex flex-col gap-1">
          <h1 ref={heading} id={titleId} tabIndex={-1} className="outline-none font-display text-2xl font-semibold">
            {title}
          </h1>
          {description && <p className="text-secondary">{description}</p>}
        </header>
        {children}
      </div>
      {actions && (
        <footer data-main-card className="flex items-center justify-between gap-3 border-t border-line px-6 py-3">
          {onBack ? (
            <Button
              variant="neutral"
              text
              className="-ml-3"
              icon={<ArrowLeft aria-hidden />}
              disabled={isBusy}
              onClick={onBack}
            >
              Atrás
            </Button>
          ) : (
            <span />
          )}
          <div className="flex gap-2">{actions}</div>
        </footer>
      )}
    </Card>
  );
}

/** Nobody has it, or the title of a card that has just appeared. */
const isFocusFree = () => !document.activeElement || document.activeElement.matches('body, h1');

/** Takes the focus as soon as it can be pressed, unless the user is somewhere else in the step: Enter goes on. */
export function StepAction(props: Omit<ButtonProps, 'ref'>) {
  const button = useRef<HTMLButtonElement>(null);
  const isReady = !props.disabled && !props.disabledReason && !props.isLoading;
  useEffect(() => {
    if (isReady && isFocusFree()) button.current?.focus();
  }, [isReady]);
  return <Button {...props} ref={button} />;
}
