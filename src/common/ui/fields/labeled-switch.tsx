/** A row with a setting's name and help at the left and its switch at the right. */
import { type ReactNode, useId } from 'react';
import { mergeClassNames } from '../class-names';
import { Switch, type SwitchProps } from './switch';

interface LabeledSwitchProps extends SwitchProps {
  label: ReactNode;
  help?: ReactNode;
}

export function LabeledSwitch({ label, help, className, ...control }: LabeledSwitchProps) {
  const id = useId();
  return (
    <div className={mergeClassNames('flex items-center justify-between gap-4 py-1.5', className)}>
      <div className="min-w-0">
        <label id={`${id}-label`} htmlFor={id} className="font-medium">
          {label}
        </label>
        <p id={`${id}-help`} className="text-xs text-secondary">
          {help}
        </p>
      </div>
      <Switch {...control} id={id} aria-labelledby={`${id}-label`} aria-describedby={`${id}-help`} />
    </div>
  );
}
