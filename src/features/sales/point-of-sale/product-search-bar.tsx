/** The catalogue's search field: "/" leads to it from anywhere on the page, and ↓ to what it found. */
import { LoaderCircle, ScanBarcode } from 'lucide-react';
import { type KeyboardEvent, type Ref, useEffect, useRef, useState } from 'react';
import { formatCount } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Kbd } from '@/common/ui/controls/kbd';
import { Input } from '@/common/ui/fields/input';
import { isDialogOpen } from '@/common/ui/hooks/use-alt-keys';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { useMergedRefs } from '@/common/ui/hooks/use-merged-refs';
import { createKeyBurst, type KeyRun } from '@/common/ui/key-burst';

/** Where a key is text, not a command. */
const isEditableElement = (element: Element | null): boolean =>
  element instanceof HTMLElement && (element.isContentEditable || /^(INPUT|TEXTAREA|SELECT)$/.test(element.tagName));

export interface ProductSearchBarProps {
  searchQuery: string;
  onSearchChange: (text: string) => void;
  /** Enter. `run` is what came in without a pause, at the end of the text. */
  onSearch: (run: KeyRun) => void;
  /**
   * Without it there is no scan button.
   */
  onScan?: () => void;
  onClear?: () => void;
  isSearching?: boolean;
  /**
   * Undefined shows no text at all, while 0 says that nothing was found. An empty or blank search
   * hides the text too.
   */
  resultCount?: number;
  placeholder?: string;
  /** ↓, on to what was found. */
  onDown?: () => void;
  ref?: Ref<HTMLInputElement>;
}

function resultText(count: number): string {
  if (count === 0) return 'No se encontraron resultados';
  return count === 1 ? 'Se encontró 1 producto' : `Se encontraron ${formatCount(count)} productos`;
}

/**
 * Keys are heard in two places: a listener on the window brings the focus here from the page, and
 * the field's own handler deals with typing. The two don't act on the same key, because the
 * listener ignores "/" in an editable element and takes ↓ only when the focus is on body or main.
 */
export function ProductSearchBar(props: ProductSearchBarProps) {
  const { searchQuery, onSearchChange, onSearch, onScan, onClear, isSearching = false, resultCount, onDown } = props;
  const field = useRef<HTMLInputElement>(null);
  // The component needs the input for focusing, and the parent may want it too; both refs get the
  // same element.
  const refs = useMergedRefs(field, props.ref);
  // `useState` with the function itself creates one collector and keeps it between renders. A new
  // one on each render would lose the keys so far, as every typed character renders again.
  const [keys] = useState(createKeyBurst);
  // Lets the window listener call the current `onDown` without being removed and added whenever
  // the parent passes a new function.
  const latestOnDown = useLatestRef(onDown);

  useEffect(() => {
    const onKeyDown = (event: globalThis.KeyboardEvent) => {
      // Shortcuts with a modifier belong to the browser or to others, and an open dialog keeps its
      // keys to itself.
      if (event.ctrlKey || event.altKey || event.metaKey || isDialogOpen()) return;
      // Between two sales the focus is on the page, where the scanner's listener gets the keys.
      if (event.key === 'ArrowDown' && document.activeElement?.matches('body, main')) {
        event.preventDefault();
        return latestOnDown.current?.();
      }
      if (event.key !== '/' || isEditableElement(document.activeElement)) return;
      // Without this the "/" would be typed into the field that has just received the focus.
      event.preventDefault();
      field.current?.focus();
      // Selects the old search, so that the next key replaces it.
      field.current?.select();
    };
    addEventListener('keydown', onKeyDown);
    return () => removeEventListener('keydown', onKeyDown);
  }, [latestOnDown]);

  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    const { value, selectionStart, selectionEnd } = event.currentTarget;
    // "/" in the field itself starts a new search instead of being typed.
    if (event.key === '/' && selectionStart === 0 && selectionEnd === value.length) return event.preventDefault();
    // Has to see each key that gets this far, not just Enter, or the run would have gaps. It comes
    // before the actions because Enter passes its result on.
    const run = keys.follow(event.nativeEvent);
    const act = {
      Enter: () => onSearch(run),
      ArrowDown: onDown,
      Escape: searchQuery ? onClear : undefined,
    }[event.key];
    // A key without an action, a handler that wasn't given and Escape in an empty search all end
    // here, and the browser's default stays in force.
    if (!act) return;
    event.preventDefault();
    act();
  };

  return (
    <div className="flex min-w-56 flex-1 gap-2">
      <div className="relative flex-1">
        <Input
          ref={refs}
          type="search"
          data-search
          // It recognises a scan by itself.
          data-codes={undefined}
          aria-label="Buscar producto"
          aria-describedby="resultados-del-catalogo"
          placeholder={props.placeholder ?? 'Busca o escanea un producto'}
          autoComplete="off"
          spellCheck={false}
          value={searchQuery}
          onChange={(event) => onSearchChange(event.target.value)}
          onKeyDown={onKeyDown}
          onClear={onClear}
          className="h-9"
        />
        <span className="pointer-events-none absolute inset-y-0 right-2.5 flex items-center">
          {isSearching ? (
            <LoaderCircle aria-hidden className="size-4 animate-spin bg-card text-secondary" />
          ) : (
            searchQuery === '' && <Kbd>/</Kbd>
          )}
        </span>
        <p
          id="resultados-del-catalogo"
          aria-live="polite"
          className="absolute top-full left-1 text-xs leading-5 text-secondary"
        >
          {searchQuery.trim() !== '' && resultCount !== undefined && resultText(resultCount)}
        </p>
      </div>
      {onScan && (
        <Button variant="neutral" aria-label="Escanear código" icon={<ScanBarcode aria-hidden />} onClick={onScan} />
      )}
    </div>
  );
}
