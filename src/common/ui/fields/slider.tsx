/** A number chosen by moving a handle between two ends. */
import type { ComponentProps, CSSProperties } from 'react';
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

/** The browser's own track is white in the dark theme. The focus shows at the handle: a frame would cross the texts below. */
const LOOK =
  'h-6 w-full min-w-0 appearance-none bg-transparent outline-0 disabled:opacity-50 ' +
  '[&:focus-visible::-webkit-slider-thumb]:outline-2 [&:focus-visible::-webkit-slider-thumb]:outline-offset-2 [&:focus-visible::-webkit-slider-thumb]:outline-accent-tone ' +
  '[&::-webkit-slider-runnable-track]:h-1.5 [&::-webkit-slider-runnable-track]:rounded-full [&::-webkit-slider-runnable-track]:bg-(image:--track) ' +
  '[&::-webkit-slider-thumb]:-mt-[5px] [&::-webkit-slider-thumb]:size-4 [&::-webkit-slider-thumb]:appearance-none [&::-webkit-slider-thumb]:rounded-full [&::-webkit-slider-thumb]:bg-accent';

export function sliderLook(
  value: number,
  min: number,
  max: number,
): Pick<ComponentProps<'input'>, 'className' | 'style'> {
  const share = `${((value - min) / (max - min)) * 100}%`;
  const track = `linear-gradient(to right, var(--accent-fill) ${share}, var(--line-strong) ${share})`;
  return { className: LOOK, style: { '--track': track } as CSSProperties };
}

export const Slider = ({ value, valueText, endTextOf = String, onValueChange, className, ...rest }: SliderProps) => (
  <div className={mergeClassNames('flex flex-col', className)}>
    <input
      {...rest}
      {...sliderLook(value, rest.min, rest.max)}
      type="range"
      value={value}
      aria-valuetext={valueText}
      onChange={(event) => onValueChange(event.target.valueAsNumber)}
    />
    <div aria-hidden className="flex justify-between text-xs text-secondary tabular-nums">
      <span>{endTextOf(rest.min)}</span>
      <span>{endTextOf(rest.max)}</span>
    </div>
  </div>
);
