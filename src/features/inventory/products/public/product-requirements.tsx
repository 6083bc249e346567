/** What a product still needs before it can be saved, as a checklist that leads to each field. */
import { Circle, CircleCheck } from 'lucide-react';

/**
 * `Name` carries the form's own field names through to `onGo`, so a checklist can't lead to a
 * field that its requirements don't name.
 */
export interface Requirement<Name extends string = string> {
  /** The form field that takes the focus. */
  field: Name;
  label: string;
  done: boolean;
}

export interface RequiredValues {
  name: string;
  category: string;
  sku: string;
  unit: string;
  price: number | null;
}

/**
 * Counted after trimming, like the other lengths: "AB " has two characters and isn't enough.
 */
const SKU_MINIMUM = 3;

const lengthOf = (text: string) => text.trim().length;

/** `label` and `minimo` are the name's: one letter can name a variant. */
export const requisitosParaGuardar = (
  { name, category, sku, unit, price }: RequiredValues,
  { label = 'Nombre', minimo = 2 } = {},
): Requirement<keyof RequiredValues>[] => [
  { field: 'name', label, done: lengthOf(name) >= minimo },
  { field: 'category', label: 'Categoría', done: lengthOf(category) > 0 },
  { field: 'sku', label: 'SKU', done: lengthOf(sku) >= SKU_MINIMUM },
  { field: 'unit', label: 'Unidad', done: lengthOf(unit) > 0 },
  { field: 'price', label: 'Precio de venta', done: Number(price) > 0 },
];

/**
 * Written with their article, to fit into the sentence. They go by field, so a name that the
 * checklist shows under another `label` is still called "el nombre" here.
 */
const MISSING: Record<keyof RequiredValues, string> = {
  name: 'el nombre',
  category: 'la categoría',
  sku: 'el SKU',
  unit: 'la unidad',
  price: 'el precio de venta',
};

/** "Faltan la categoría, el SKU y la unidad." */
export function textoDeLoQueFalta(requirements: readonly Requirement<keyof RequiredValues>[]): string | null {
  const missing = requirements.filter(({ done }) => !done).map(({ field }) => MISSING[field]);
  // Takes the last one off, so that it can follow "y" while the rest are joined by commas. It
  // changes the fresh array from `filter` and not the caller's list.
  const last = missing.pop();
  // Null means that nothing is missing, which is the value that `BarraDeGuardado` waits for before
  // it enables the submit button.
  if (!last) return null;
  return missing.length > 0 ? `Faltan ${missing.join(', ')} y ${last}.` : `Falta ${last}.`;
}

interface RequisitosParaGuardarProps<Name extends string> {
  requirements: readonly Requirement<Name>[];
  onGo: (field: Name) => void;
}

/**
 * Fields that are done keep their button, so they can be revisited. The buttons are of type
 * "button" because within a form the default type would submit it.
 */
export const RequisitosParaGuardar = <Name extends string>({
  requirements,
  onGo,
}: RequisitosParaGuardarProps<Name>) => (
  <section>
    <h4 className="text-sm font-medium">Para guardar</h4>
    <ul className="mt-1.5 grid grid-cols-2 gap-x-2">
      {requirements.map(({ field, label, done }) => {
        // The capital matters: JSX would take a lower-case name for an HTML tag. The icon is
        // hidden from screen readers, which get the state from the "(listo)" or "(pendiente)" text
        // instead.
        const Mark = done ? CircleCheck : Circle;
        return (
          <li key={field} className="min-w-0">
            <button
              type="button"
              onClick={() => onGo(field)}
              className="flex w-full items-center gap-1.5 rounded-sm py-1 text-left text-sm text-secondary hover:text-main"
            >
              <Mark aria-hidden className={done ? 'size-3.5 shrink-0 text-success' : 'size-3.5 shrink-0'} />
              <span className="truncate">{label}</span>
              <span className="sr-only">{done ? '(listo)' : '(pendiente)'}</span>
            </button>
          </li>
        );
      })}
    </ul>
  </section>
);
