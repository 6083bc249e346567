/** A few buttons that stay pressed, in the look of tabs: a period, a granularity, days of the week. */
import { formatCount } from '@/common/text/counts';
import { mergeClassNames } from '../class-names';

interface ToggleOption<Key extends string> {
  key: Key;
  label: string;
  /** How many things the choice stands for. */
  count?: number | undefined;
  /** For a label that can't be read aloud. */
  ariaLabel?: string | undefined;
  /** The tooltip: why it is disabled. */
  title?: string | undefined;
  disabled?: boolean | undefined;
}

interface ToggleGroupProps<Key extends string> {
  /** The accessible name. */
  label: string;
  options: readonly ToggleOption<Key>[];
  /** For a place inside a line of text. */
  small?: boolean;
  isPressed: (key: Key) => boolean;
  onPress: (key: Key) => void;
}

export const ToggleGroup = <Key extends string>({
  label,
  options,
  small,
  isPressed,
  onPress,
}: ToggleGroupProps<Key>) => (
  <div
    role="group"
    aria-label={label}
    className={mergeClassNames(
      'inline-flex w-fit shrink-0 gap-0.5 rounded-control bg-recessed p-0.5',
      small ? 'h-7' : 'h-8',
    )}
  >
    {options.map((option) => (
      <button
        key={option.key}
        type="button"
        aria-label={option.ariaLabel}
        title={option.title}
        disabled={option.disabled}
        aria-pressed={isPressed(option.key)}
        onClick={() => onPress(option.key)}
        className={mergeClassNames(
          'rounded-[6.5px] whitespace-nowrap text-secondary select-none not-disabled:not-aria-pressed:hover:bg-hovered disabled:cursor-not-allowed disabled:not-aria-pressed:opacity-50',
          'aria-pressed:bg-thumb aria-pressed:font-medium aria-pressed:text-main aria-pressed:shadow-[0_1px_2px_rgb(var(--shade)/16%)]',
          small ? 'px-2 text-xs' : 'px-3 text-sm',
        )}
      >
        {option.label}
        {option.count !== undefined && (
          <>
            {' '}
            <span className="ml-0.5 text-xs font-normal text-secondary tabular-nums">{formatCount(option.count)}</span>
          </>
        )}
      </button>
    ))}
  </div>
);
