/** How many pieces of a product are ordered. */
import { leerCantidadDelRenglon } from '@/common/rules/purchase-orders/order-money';
import { Input } from '@/common/ui/fields/input';

interface QuantityFieldProps {
  label: string;
  value: string;
  onChange: (text: string) => void;
}

/** Holds text, so that what was typed stays as it is until it can be read. */
export const QuantityField = ({ label, value, onChange }: QuantityFieldProps) => (
  <Input
    inputMode="numeric"
    aria-label={label}
    value={value}
    onChange={({ target }) => onChange(target.value)}
    error={leerCantidadDelRenglon(value) === null && 'Entero de 1 en adelante'}
    className="h-8 px-2 text-right tabular-nums"
  />
);
