/** A switch of a product's form, framed, with what it does at the till. */
import { useController } from 'react-hook-form';
import { LabeledSwitch } from '@/common/ui/fields/labeled-switch';
import type { ProductFormControl } from './product-form-control';

/**
 * Ties a switch to one field of the product's form by its name; the value lives in the form, not
 * in the component.
 */
interface InterruptorDeCajaProps {
  control: ProductFormControl;
  name: string;
  label: string;
  description: string;
}

export function InterruptorDeCaja({ control, name, label, description }: InterruptorDeCajaProps) {
  // Taken apart because the switch wants `checked` and not `value`. A field without a value yet
  // shows as off, and `ref` lets the form focus the switch.
  const { value, onChange, ref, onBlur } = useController({ control, name }).field;
  return (
    <LabeledSwitch
      ref={ref}
      label={label}
      help={description}
      checked={Boolean(value)}
      onCheckedChange={onChange}
      onBlur={onBlur}
      className="rounded-control border border-line px-3 py-2"
    />
  );
}
