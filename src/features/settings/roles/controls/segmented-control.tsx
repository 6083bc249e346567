/** A row of buttons of which exactly one is pressed. */
import { SOLO_PUEDES_DAR_TEXT } from '@/common/rules/roles/give-rule';
import { ToggleGroup } from '@/common/ui/controls/toggle-group';

/**
 * `refused` blocks this one option, while the control's own `disabled` blocks them all.
 */
export interface SegmentedOption<Value extends string> {
  value: Value;
  label: string;
  ariaLabel?: string;
  /** It would give more than the viewer has. */
  refused?: boolean;
}

interface SegmentedControlProps<Value extends string> {
  value: Value;
  options: readonly SegmentedOption<Value>[];
  onChange: (value: Value) => void;
  ariaLabel: string;
  disabled: boolean;
  size?: 'sm' | 'md';
}

/**
 * The option's value doubles as its key in the group. An option is disabled with the whole control
 * or when it is refused, but only a refused one in a working control gets the title that says why.
 * Pressing the option that is already pressed is swallowed here, so `onChange` runs only for a
 * different value.
 */
export function SegmentedControl<Value extends string>(props: SegmentedControlProps<Value>) {
  const { value, options, onChange, ariaLabel, disabled, size = 'md' } = props;
  return (
    <ToggleGroup
      label={ariaLabel}
      small={size === 'sm'}
      options={options.map((option) => ({
        key: option.value,
        label: option.label,
        ariaLabel: option.ariaLabel,
        disabled: disabled || option.refused,
        title: !disabled && option.refused ? SOLO_PUEDES_DAR_TEXT : undefined,
      }))}
      isPressed={(key) => key === value}
      onPress={(key) => key !== value && onChange(key)}
    />
  );
}
