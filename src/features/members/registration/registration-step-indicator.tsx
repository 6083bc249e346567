/** How far the registration has come. */
import { mergeClassNames } from '@/common/ui/class-names';
import { StepBadge } from '@/common/ui/controls/stepper';
import { REGISTRATION_STEPS, STEP_NUMBERS, type StepNumber } from './registration-steps';

interface RegistrationStepIndicatorProps {
  /**
   * From 1 to 4. It alone decides which badge is active.
   */
  step: StepNumber;
  isStepCompleted: (step: StepNumber) => boolean;
}

export const RegistrationStepIndicator = ({ step, isStepCompleted }: RegistrationStepIndicatorProps) => (
  <ol className="grid grid-cols-4 px-1">
    {STEP_NUMBERS.map((number) => {
      // Icon keeps its capital because JSX takes a lower-case tag for an HTML element.
      const { title, description, Icon } = REGISTRATION_STEPS[number];
      const isCurrent = number === step;
      // A step is done only if it lies before the current one and still passes its check. On step
      // 3, steps 1 and 2 can be done, and step 4 is pending without being asked. The line after a
      // badge looks at the position alone, so it is coloured behind a passed step even when that
      // step's badge is pending.
      const isDone = number < step && isStepCompleted(number);
      return (
        <li key={number} aria-current={isCurrent ? 'step' : undefined} className="min-w-0">
          <div className="flex items-center">
            <StepBadge status={isCurrent ? 'active' : isDone ? 'done' : 'pending'}>
              <Icon />
            </StepBadge>
            {number < 4 && (
              <span
                aria-hidden
                className={mergeClassNames('mx-2 h-px flex-1', step > number ? 'bg-success' : 'bg-line-strong')}
              />
            )}
          </div>
          <p className={mergeClassNames('mt-1.5 pr-2', isCurrent ? 'font-medium' : 'text-secondary')}>{title}</p>
          <p className="pr-2 text-xs text-secondary">{description}</p>
        </li>
      );
    })}
  </ol>
);
