/** Where an import stands. */
import { type Step, Stepper } from '@/common/ui/controls/stepper';
import { Card } from '@/common/ui/display/card';

interface ImportStepsProps {
  steps: readonly Omit<Step, 'status'>[];
  /** The id of the present one. */
  current: string;
}

/**
 * The order of `steps` decides everything: those before the present one are done, those after it
 * pending.
 */
export function ImportSteps({ steps, current }: ImportStepsProps) {
  // For the second of three steps this is 1, which gives done, active, pending. An unknown id
  // gives -1, and all stay pending.
  const reached = steps.findIndex(({ id }) => id === current);
  return (
    <Card aria-label="Pasos de la importación" className="shrink-0 px-4 py-2">
      <Stepper
        orientation="horizontal"
        items={steps.map((step, at) => ({
          ...step,
          status: at < reached ? 'done' : at === reached ? 'active' : 'pending',
        }))}
      />
    </Card>
  );
}
