/** One more or one less of a product that is in the cart. */
import { Minus, Plus } from 'lucide-react';

interface QuantityStepperProps {
  name: string;
  units: number;
  canAdd: boolean;
  onAdd: () => void;
  onRemove: () => void;
}

const STEP =
  'flex size-6 items-center justify-center rounded-[6px] text-accent-tone hover:bg-accent-soft disabled:pointer-events-none disabled:opacity-40';

/** Its buttons are for the pointer: on the keyboard + and − do the same from the tile. */
export const QuantityStepper = ({ name, units, canAdd, onAdd, onRemove }: QuantityStepperProps) => (
  <span className="pointer-events-auto relative flex shrink-0 items-center rounded-[7px] bg-accent-soft group-data-pressed/tile:pointer-events-none">
    <button type="button" tabIndex={-1} aria-label={`Quitar un ${name}`} onClick={onRemove} className={STEP}>
      <Minus aria-hidden className="size-3.5" />
    </button>
    <span className="min-w-4 text-center text-sm font-semibold text-accent-tone tabular-nums">{units}</span>
    <button
      type="button"
      tabIndex={-1}
      aria-label={`Agregar otro ${name}`}
      disabled={!canAdd}
      onClick={onAdd}
      className={STEP}
    >
      <Plus aria-hidden className="size-3.5" />
    </button>
  </span>
);
