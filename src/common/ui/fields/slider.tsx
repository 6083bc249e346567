/** A number chosen by moving a handle between two ends. */
import type { ComponentProps } from 'react';
import { mergeClassNames } from '../class-names';

export interface SliderProps extends Omit<ComponentProps<'input'>, 'type' | 'value' | 'onChange' | 'min' | 'max'> {
  value: number;
  min: number;
  max: number;
  /** What the value means, for screen readers: "menos de 5 días". */
  valueText?: string;
  /** What stands at the two ends. */
  endTextOf?: (value: number) => string;
  onValueChange: (value: number) => void;
}

export const Slider = ({ value, valueText, endTextOf = String, onValueChange, className, ...rest }: SliderProps) => (
  <div className={mergeClassNames('flex flex-col', className)}>
    <input
      {...rest}
      type="range"
      value={value}
      aria-valuetext={valueText}
      onChange={(event) => onValueChange(event.target.valueAsNumber)}
      className="h-6 w-full min-w-0 accent-accent disabled:opacity-50"
    />
    <div aria-hidden className="flex justify-between text-xs text-secondary tabular-nums">
      <span>{endTextOf(rest.min)}</span>
      <span>{endTextOf(rest.max)}</span>
    </div>
  </div>
);
