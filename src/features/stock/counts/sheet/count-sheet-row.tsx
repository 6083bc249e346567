/** One product of the sheet: what was counted, or that it wasn't found. A sheet has up to 500 of them. */
import { Check } from 'lucide-react';
import { type KeyboardEvent, memo } from 'react';
import { mergeClassNames } from '@/common/ui/class-names';
import { buttonVariants } from '@/common/ui/controls/button-variants';
import { CONTROL } from '@/common/ui/fields/control-style';
import { markedNumber } from '@/common/ui/fields/marked-number';
import type { SheetRow } from './count-sheet';
import { isCaptured } from './count-sheet-drafts';

/** More digits are a code that a slow reader typed. */
const MAX_DIGITS = 6;

/**
 * Built once for the module, since up to 500 rows share these class names.
 */
const FIELD = mergeClassNames(CONTROL, 'h-8 w-20 px-2 text-right tabular-nums');
const TOGGLE = buttonVariants({
  variant: 'neutral',
  size: 'small',
  outline: true,
  className: 'aria-pressed:border-warning aria-pressed:bg-warning-soft aria-pressed:text-warning',
});

/** `candidate` and `entry` keep their identity while another row changes, which then draws nothing here. */
export interface CountSheetRowProps extends SheetRow {
  /** In the list as it is filtered. */
  position: number;
  /**
   * Only one product is active at a time, so moving on redraws the row that is left and the row
   * that is entered.
   */
  isActive: boolean;
  /**
   * Null means an emptied field, while 0 is a real count of none. Each handler takes the product
   * id so that one function can serve all the rows.
   */
  onQuantity: (productId: string, quantity: number | null) => void;
  onToggleNotFound: (productId: string) => void;
  onFocus: (productId: string) => void;
  onKeyDown: (event: KeyboardEvent<HTMLInputElement>, productId: string) => void;
}

/**
 * memo compares the props one by one, so it saves work only while the handlers keep their identity
 * too. An inline arrow passed by the parent would redraw the whole list at every key.
 */
export const CountSheetRow = memo(function CountSheetRow(props: CountSheetRowProps) {
  const { candidate, entry, position, isActive, onQuantity } = props;
  const { id, name, sku, categoryName, unitAbbreviation } = candidate;
  const { countedQty, notFound } = entry;
  return (
    <li
      data-product={id}
      data-active={isActive || undefined}
      className="grid h-12 grid-cols-[2.5rem_minmax(0,1fr)_1.25rem_7.5rem_auto] items-center gap-3 border-b border-line-faint px-4 [contain-intrinsic-height:3rem] [content-visibility:auto] data-active:bg-hovered data-active:shadow-[inset_2px_0_0_var(--accent-tone)]"
    >
      <span className="text-xs text-secondary tabular-nums">#{position}</span>
      <span className="min-w-0">
        <span className="block truncate font-medium">{name}</span>
        <span className="block truncate text-xs text-secondary">{[sku, categoryName].filter(Boolean).join(' · ')}</span>
      </span>
      {isCaptured(entry) ? <Check role="img" aria-label="Capturado" className="size-4 text-success" /> : <span />}
      <span className="flex items-center gap-2">
        <input
          aria-label={`Cantidad contada de ${name}`}
          {...markedNumber({ inputMode: 'numeric', onFocus: () => props.onFocus(id) })}
          autoComplete="off"
          disabled={notFound}
          value={countedQty ?? ''}
          onChange={({ target }) => {
            // Non-digits go first and the cut comes after: "12a3" becomes "123", and
            // "7501234567890" becomes "750123". Only whole numbers from 0 to 999999 can get
            // through, without a sign.
            const digits = target.value.replace(/\D/g, '').slice(0, MAX_DIGITS);
            // Number('') is 0, which would record an empty shelf when somebody only cleared the
            // field, so the empty text becomes null. "007" becomes 7, and the field then shows 7.
            onQuantity(id, digits === '' ? null : Number(digits));
          }}
          onKeyDown={(event) => props.onKeyDown(event, id)}
          className={FIELD}
        />
        <span className="text-xs text-secondary">{unitAbbreviation ?? 'pz'}</span>
      </span>
      <button type="button" aria-pressed={notFound} onClick={() => props.onToggleNotFound(id)} className={TOGGLE}>
        No lo hallé
      </button>
    </li>
  );
});
