/** A choice of one whose options all stay in sight. */
import { Radio } from '@base-ui/react/radio';
import { RadioGroup as Base } from '@base-ui/react/radio-group';
import type { KeyboardEvent, ReactNode } from 'react';
import { mergeClassNames } from '../class-names';

interface RadioGroupProps {
  value?: string;
  defaultValue?: string;
  onValueChange?: (value: string) => void;
  disabled?: boolean;
  className?: string;
  'aria-label'?: string;
  'aria-labelledby'?: string;
  children: ReactNode;
}

export const RadioGroup = ({ onValueChange, className, ...rest }: RadioGroupProps) => (
  <Base
    {...rest}
    onValueChange={(value) => onValueChange?.(String(value))}
    className={mergeClassNames('flex flex-col gap-2', className)}
  />
);

interface RadioItemProps {
  value: string;
  disabled?: boolean;
  description?: ReactNode;
  /** Framed, for options that need an explanation. */
  card?: boolean;
  /** Under the option and outside its label: a field that belongs to it. */
  details?: ReactNode;
  className?: string;
  children: ReactNode;
}

/** The group would take these keys from a field inside it, and choose another option. */
function keepArrowKeys(event: KeyboardEvent) {
  if (event.key.startsWith('Arrow')) event.stopPropagation();
}

export const RadioItem = ({ value, disabled, description, card, details, className, children }: RadioItemProps) => (
  <>
    <label
      className={mergeClassNames(
        'flex items-start gap-2.5 has-data-disabled:opacity-50',
        card &&
          'rounded-control border border-line-strong p-3 has-data-checked:border-accent-tone has-data-checked:bg-accent-soft',
        className,
      )}
    >
      <Radio.Root
        value={value}
        disabled={disabled}
        className="mt-0.5 flex size-4 shrink-0 items-center justify-center rounded-full border border-line-strong bg-control data-checked:border-accent data-checked:bg-accent"
      >
        <Radio.Indicator className="size-1.5 rounded-full bg-on-accent" />
      </Radio.Root>
      <span className="min-w-0">
        <span className="block">{children}</span>
        {description && <span className="block text-sm text-secondary">{description}</span>}
      </span>
    </label>
    {details && (
      <div role="presentation" onKeyDown={keepArrowKeys} className="pr-3 pl-10 empty:hidden">
        {details}
      </div>
    )}
  </>
);
