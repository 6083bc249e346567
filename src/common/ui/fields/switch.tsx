/** An on and off switch, for what takes effect at once. */
import { Switch as Base } from '@base-ui/react/switch';
import { mergeClassNames } from '../class-names';

/**
 * The handler and the classes are taken out of the library's props and declared anew, so a
 * caller's handler gets the new state alone and the classes are a plain string that can be merged.
 */
export interface SwitchProps extends Omit<Base.Root.Props, 'onCheckedChange' | 'className'> {
  onCheckedChange?: (checked: boolean) => void;
  className?: string;
}

/**
 * The caller's props are spread first, so the handler and the merged classes below win over them.
 * A missing handler is simply skipped.
 */
export const Switch = ({ onCheckedChange, className, ...rest }: SwitchProps) => (
  <Base.Root
    {...rest}
    onCheckedChange={(next) => onCheckedChange?.(next)}
    className={mergeClassNames(
      'inline-flex h-5 w-9 shrink-0 items-center rounded-full border border-transparent bg-line-strong p-0.5 transition-colors',
      'data-checked:bg-accent data-disabled:opacity-50',
      className,
    )}
  >
    <Base.Thumb className="size-4 rounded-full bg-white shadow-[0_1px_2px_rgb(0_0_0/30%)] transition-transform data-checked:translate-x-[15px] data-checked:bg-on-accent" />
  </Base.Root>
);
