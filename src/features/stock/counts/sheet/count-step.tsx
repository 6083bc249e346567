/** The sheet's list of products, made for a keyboard and a barcode reader. */
import { type KeyboardEvent, useDeferredValue, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { matchesSearch } from '@/common/text/search';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { ignoreSecondEnter } from '@/common/ui/hooks/use-enter-goes-on';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { createKeyBurst, isBarcode, isLongAsCode, isScannerFast } from '@/common/ui/key-burst';
import { type CountCandidate, type CurrentProduct, findScanned, readScannedProduct } from './count-candidates';
import type { SheetRow } from './count-sheet';
import { isCaptured } from './count-sheet-drafts';
import { CountSheetRow } from './count-sheet-row';
import { OtherProducts } from './other-products';
import { useBarcodeScanner } from './use-barcode-scanner';
import type { useCountSheet } from './use-count-sheet';

interface CountStepProps {
  sheet: ReturnType<typeof useCountSheet>;
  current: ReadonlyMap<string, CurrentProduct>;
  activeProductId: string | null;
  onActiveProductChange: (productId: string) => void;
}

/**
 * The first render draws this many rows. The deferred value then becomes Infinity, and slice(0,
 * Infinity) takes the whole list.
 */
const FIRST_ROWS = 30;

/**
 * One id for these messages, so a new one takes the place of the last and the unmount can dismiss
 * it.
 */
const UNKNOWN_CODE = 'codigo-fuera-de-la-hoja';

const matches = ({ candidate }: SheetRow, search: string) => matchesSearch([candidate.name, candidate.sku], search);

/**
 * Moves the focus between the rows by key, search or scan. Keys move within `shown`; scanned or
 * typed codes go through takeCode, which looks on the sheet first and then, on a sheet by hand,
 * among the other products. focusProduct is the one place that moves the focus to a row.
 */
export function CountStep({ sheet, current, activeProductId, onActiveProductChange }: CountStepProps) {
  const { rows, visitedCount } = sheet;
  const [typedSearch, setSearch] = useState('');
  const search = typedSearch.trim();
  // Without a search this is `rows` itself, and a filter keeps the same row objects, which lets
  // goToCode test by identity whether a row is shown.
  const shown = useMemo(() => (search ? rows.filter((row) => matches(row, search)) : rows), [rows, search]);
  // The first screenful can be used at once; the others follow without blocking the window.
  const drawn = useDeferredValue(Infinity, FIRST_ROWS);
  const searchField = useRef<HTMLInputElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const reviewButton = useRef<HTMLButtonElement>(null);

  // The product whose row wasn't drawn yet when it was asked for; focusAwaited tries it again, and
  // null means that nothing waits.
  const awaitedRow = useRef<string | null>(null);
  // Works on the drawn list, so it can miss a row that is still deferred or was just added. The
  // product becomes the active one either way, and the focus follows once its row exists.
  function focusProduct(productId: string) {
    const row = list.current?.querySelector(`[data-product="${productId}"]`);
    awaitedRow.current = row ? null : productId;
    const field = row?.querySelector('input');
    field?.focus();
    // With the old number selected, the next digits replace it instead of being added to it.
    field?.select();
    row?.scrollIntoView({ block: 'nearest' });
    onActiveProductChange(productId);
  }

  /** Past those that weren't found, whose fields are disabled. */
  function move(from: string, by: 1 | -1): boolean {
    const at = shown.findIndex(({ candidate }) => candidate.id === from);
    // Going up, the rows before are reversed so that the nearest comes first: from C in A, B, C, D
    // the order is B, A.
    const ahead = by === 1 ? shown.slice(at + 1) : shown.slice(0, at).reverse();
    const next = ahead.find(({ entry }) => !entry.notFound);
    if (next) focusProduct(next.candidate.id);
    return next !== undefined;
  }

  // Each memoized row gets this handler, so its identity must hold between renders. On the last
  // row Enter goes on to the review button, while ArrowDown and F3 stay where they are.
  const onKeyDown = useStableCallback((event: KeyboardEvent<HTMLInputElement>, productId: string) => {
    const { key, shiftKey } = event;
    if (!['Enter', 'ArrowDown', 'ArrowUp', 'F3', 'Escape'].includes(key)) return;
    // Stops the browser's own use of these keys, such as its search on F3, and keeps Enter from
    // also pressing the review button that has just taken the focus.
    event.preventDefault();
    if (key === 'Escape') sheet.setQuantity(productId, null);
    else if (key === 'ArrowUp' || (key === 'Enter' && shiftKey)) move(productId, -1);
    else if (!move(productId, 1) && key === 'Enter') reviewButton.current?.focus();
  });

  // The search is cleared first, or it could hide the new row. That row isn't drawn yet, so
  // focusProduct leaves it waiting until `rows` changes.
  function add(product: CountCandidate) {
    setSearch('');
    sheet.addProduct(product);
    focusProduct(product.id);
  }

  // Searches the latest read of the products, so a code changed since the sheet was opened is
  // recognised.
  const productWith = (code: string) => findScanned([...current.values()], code);

  /** False when no product of the sheet has this code. */
  function goToCode(code: string): boolean {
    const scanned = productWith(code);
    // With no product scanned the id compared is undefined, which equals none, so the result is
    // false.
    const found = rows.find(({ candidate }) => candidate.id === scanned?.id);
    if (!found) return false;
    // The row must be on the screen, with its field enabled, before it can take the focus. What is scanned was found.
    flushSync(() => {
      // There the code itself was the search.
      if (!shown.includes(found) || document.activeElement === searchField.current) setSearch('');
      if (found.entry.notFound) sheet.toggleNotFound(found.candidate.id);
    });
    // Must follow flushSync: before it, the row could still be filtered out or its field disabled.
    focusProduct(found.candidate.id);
    return true;
  }

  /** Takes the first one that is a product's. A typed text that is none stays the search that it is. */
  async function takeCode(codes: readonly string[], isScan = true) {
    // The last code is the most precise one: for "agua 7501234567890" typed by a reader after a
    // word, the messages name only the number.
    const code = codes.at(-1);
    if (codes.some(goToCode)) return;
    const field = searchField.current!;
    if (isScan) {
      // Otherwise the number typed next would change the product counted before.
      field.focus();
      field.select();
    }
    // Kept from before the reads, to tell afterwards whether somebody went on typing.
    const { value } = field;
    try {
      // Only a sheet by hand takes products from outside it; on the others the list is empty,
      // nothing is read and the warning follows.
      for (const one of sheet.isByHand ? codes : []) {
        const product = await readScannedProduct(one);
        // Who types on meanwhile finishes there: the quantity would get only the rest of the number.
        if (product) return field.value === value ? add(product) : sheet.addProduct(product);
      }
    } catch {
      return toast.error(`No se pudo buscar ${code}`, { id: UNKNOWN_CODE, description: 'Escanéalo otra vez.' });
    }
    // A typed text that matches nothing needs no warning, since the list already shows the outcome
    // of the search.
    if (!isScan) return;
    toast.warning(`${code} no está en esta hoja`, {
      id: UNKNOWN_CODE,
      description: 'Búscalo por nombre o añádelo desde un conteo manual.',
    });
  }

  useBarcodeScanner({
    onRunStart: sheet.noteScanStart,
    onUndone: sheet.undoScan,
    // Answers at once from the products on the sheet, without a read; takeCode is what looks
    // further.
    isProductCode: (code) => productWith(code) !== undefined,
    onScan: (code) => void takeCode([code]),
  });

  // One instance for the life of the step, because a burst builds up over several key events.
  const searchKeys = useMemo(() => createKeyBurst(), []);
  function onSearchKeyDown({ nativeEvent: event }: KeyboardEvent) {
    // Every key must be followed, even those that return below, or the run would lack characters
    // when Enter arrives.
    const run = searchKeys.follow(event);
    // Tab ends a code only after a barcode; otherwise it moves the focus as usual.
    const endsCode = event.key === 'Enter' || (event.key === 'Tab' && isBarcode(run.text));
    if (!endsCode || event.defaultPrevented || search === '') return;
    event.preventDefault();
    ignoreSecondEnter(event.timeStamp);
    // What a slow reader types stands behind an earlier word.
    const codes = new Set([search, isLongAsCode(run.text) ? run.text : search]);
    // A fast run that is no barcode needs a digit and no blanks to pass for a scan: "AB-12" does,
    // "agua" and "agua 2" don't. If the search still shows rows, a miss stays silent.
    const isScan = isBarcode(run.text) || (isScannerFast(run) && /^\S*\d\S*$/.test(run.text));
    void takeCode([...codes], isScan && shown.length === 0);
  }

  // Back from the review, the row left before takes the focus again, unless it was marked as not
  // found; then, as on a first visit, the first product without a capture does.
  const focusFirst = useEffectEvent(() => {
    const active = rows.find(({ candidate, entry }) => candidate.id === activeProductId && !entry.notFound);
    const next = active ?? rows.find(({ entry }) => !isCaptured(entry));
    if (next) focusProduct(next.candidate.id);
  });
  useEffect(() => {
    focusFirst();
    // It would lie over the buttons of the review.
    return () => toast.dismiss(UNKNOWN_CODE);
  }, []);
  const focusAwaited = useEffectEvent(() => {
    if (awaitedRow.current) focusProduct(awaitedRow.current);
  });
  // Runs when the deferred rows arrive or the sheet's rows change, the two moments at which an
  // awaited row can appear.
  useEffect(() => focusAwaited(), [drawn, rows]);
  const asksForOthers = sheet.isByHand && search !== '';

  return (
    <Card className="min-h-80 flex-1">
      <div className="flex items-center gap-3 border-b border-line px-4 py-3">
        <Input
          ref={searchField}
          type="search"
          aria-label="Buscar por nombre o SKU"
          placeholder="Buscar por nombre o SKU"
          value={typedSearch}
          autoFocus={rows.length === 0}
          onChange={({ target }) => setSearch(target.value)}
          onKeyDown={onSearchKeyDown}
          className="max-w-sm"
        />
        <span className="ml-auto text-secondary tabular-nums">
          {visitedCount} / {rows.length}
        </span>
      </div>
      {shown.length === 0 && !asksForOthers && (
        <p className="m-auto p-6 text-secondary">
          {search ? 'No hay productos que coincidan con la búsqueda.' : 'Busca o escanea un producto para añadirlo.'}
        </p>
      )}
      <div ref={list} className="min-h-0 flex-1 overflow-y-auto empty:hidden">
        {shown.length > 0 && (
          <ol>
            {shown.slice(0, drawn).map((row, at) => (
              <CountSheetRow
                key={row.candidate.id}
                {...row}
                position={at + 1}
                isActive={row.candidate.id === activeProductId}
                onQuantity={sheet.setQuantity}
                onToggleNotFound={sheet.toggleNotFound}
                onFocus={onActiveProductChange}
                onKeyDown={onKeyDown}
              />
            ))}
          </ol>
        )}
        {asksForOthers && <OtherProducts sheet={sheet} search={search} isAlone={shown.length === 0} onAdd={add} />}
      </div>
      <div className="flex items-center justify-between gap-4 border-t border-line px-4 py-3">
        <p className="text-xs text-secondary">
          Enter avanza · F3 salta sin contar · Esc borra el campo · el lector de códigos enfoca el producto. En la
          última fila, Enter enfoca el botón de revisar: nunca envía solo.
        </p>
        <Button ref={reviewButton} disabled={visitedCount === 0} onClick={sheet.goToReview}>
          Revisar diferencias
        </Button>
      </div>
    </Card>
  );
}
