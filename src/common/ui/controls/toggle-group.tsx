/** A few buttons of which at most one is pressed, in the look of tabs: a period, a granularity. */

interface ToggleGroupProps<Key extends string> {
  /** The accessible name. */
  label: string;
  options: readonly { key: Key; label: string }[];
  isPressed: (key: Key) => boolean;
  onPress: (key: Key) => void;
}

export const ToggleGroup = <Key extends string>({ label, options, isPressed, onPress }: ToggleGroupProps<Key>) => (
  <div role="group" aria-label={label} className="inline-flex h-8 shrink-0 gap-0.5 rounded-control bg-recessed p-0.5">
    {options.map((option) => (
      <button
        key={option.key}
        type="button"
        aria-pressed={isPressed(option.key)}
        onClick={() => onPress(option.key)}
        className="rounded-[6.5px] px-3 text-sm whitespace-nowrap text-secondary select-none hover:bg-hovered aria-pressed:bg-thumb aria-pressed:font-medium aria-pressed:text-main aria-pressed:shadow-[0_1px_2px_rgb(var(--shade)/16%)]"
      >
        {option.label}
      </button>
    ))}
  </div>
);
