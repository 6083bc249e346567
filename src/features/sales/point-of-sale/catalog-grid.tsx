/**
 * The catalogue as a grid that renders only the visible tiles. From the search field ↓ leads here; the arrows move, Enter
 * adds or opens the variants, + and − change how many, and ↑ from the first row leads back.
 */
import {
  type KeyboardEvent,
  memo,
  type RefObject,
  useCallback,
  useLayoutEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { Kbd } from '@/common/ui/controls/kbd';
import { useRowWindow } from '@/common/ui/lists/use-row-window';
import type { CategoryConfigs } from '@/features/inventory/categories/public/category-look';
import { unitsInCartNow } from '@/features/sales/cart/public/use-units-in-cart';
import { type CatalogEntry, firstSellable, stateOf } from './catalog-entries';
import type { CatalogProduct } from './catalog-products';
import { ProductTile, VariantGroupTile } from './catalog-tiles';

const GAP = 8;
const TILE_HEIGHT = 110;
const TILE_MIN_WIDTH = 140;

/** As many as fit. */
function useColumns(element: RefObject<HTMLElement | null>): number {
  const subscribe = useCallback(
    (update: () => void) => {
      const resized = new ResizeObserver(update);
      if (element.current) resized.observe(element.current);
      return () => resized.disconnect();
    },
    [element],
  );
  return useSyncExternalStore(subscribe, () =>
    Math.max(1, Math.floor(((element.current?.clientWidth ?? 800) + GAP) / (TILE_MIN_WIDTH + GAP))),
  );
}

interface CatalogGridProps {
  entries: readonly CatalogEntry[];
  categories: CategoryConfigs;
  onAdd: (product: CatalogProduct) => void;
  onRemoveOne: (product: CatalogProduct) => void;
  onChoose: (groupId: string) => void;
  /** The keyboard leaves the grid upwards. */
  onLeave: () => void;
  /** What Enter takes from the search field; -1 for nothing. */
  foundAt: number;
  /** When it changes, the grid scrolls back to its top. */
  listKey: string;
}

export const CatalogGrid = memo(function CatalogGrid(props: CatalogGridProps) {
  const { entries, categories, onAdd, onRemoveOne, onChoose, onLeave, foundAt, listKey } = props;
  const scroller = useRef<HTMLDivElement>(null);
  const columns = useColumns(scroller);
  const rows = Math.ceil(entries.length / columns);
  // Counted in quarters of a row: the window moves in steps that are meant for low rows.
  const quarters = useRowWindow(scroller, rows * 4, (TILE_HEIGHT + GAP) / 4);
  const first = Math.floor(quarters.first / 4);
  const end = Math.ceil(quarters.end / 4);
  const [stop, setStop] = useState({ listKey, at: 0 });
  const tabStop = stop.listKey === listKey ? stop.at : 0;
  const reachable = entries[tabStop] && stateOf(entries[tabStop]).vendible ? tabStop : firstSellable(entries);

  useLayoutEffect(() => {
    scroller.current!.scrollTop = 0;
  }, [listKey]);

  const onKeyDown = (event: KeyboardEvent) => {
    const at = Number((event.target as Element).closest<HTMLElement>('[data-at]')?.dataset.at ?? Number.NaN);
    const entry = entries[at];
    if (!entry || event.ctrlKey || event.altKey || event.metaKey) return;
    // Past what can't be sold.
    const go = (step: number) => {
      const canStop = (next: CatalogEntry | undefined) => !next || stateOf(next).vendible;
      let to = at + step;
      while (!canStop(entries[to])) to += step;
      if (to < 0) onLeave();
      else scroller.current?.querySelector<HTMLElement>(`[data-at="${to}"] [data-tile]`)?.focus();
    };
    const act = {
      ArrowRight: () => go(1),
      ArrowLeft: () => go(-1),
      ArrowDown: () => go(columns),
      ArrowUp: () => go(-columns),
      '+': () => (entry.tipo === 'producto' ? onAdd(entry.producto) : onChoose(entry.grupo.id)),
      '-': () => entry.tipo === 'producto' && unitsInCartNow(entry.id) > 0 && onRemoveOne(entry.producto),
    }[event.key];
    if (!act) return;
    event.preventDefault();
    act();
  };

  return (
    // Contained: otherwise a change of one tile makes the page's grid lay out and paint every tile again.
    // The last tiles scroll clear of the visitors' entries, which float over the lower right corner.
    <div
      ref={scroller}
      className={
        'min-h-0 flex-1 contain-strict overflow-y-auto px-4 pt-2 pb-4 [overflow-anchor:none] ' +
        'group-has-[[data-main-action]]/selling:scroll-pb-20 group-has-[[data-main-action]]/selling:pb-20'
      }
    >
      <div
        role="toolbar"
        tabIndex={-1}
        aria-label="Productos"
        onKeyDown={onKeyDown}
        onFocus={(event) => {
          const at = event.target.closest<HTMLElement>('[data-at]')?.dataset.at;
          if (at !== undefined) setStop({ listKey, at: Number(at) });
        }}
        className="relative"
        style={{ height: rows * (TILE_HEIGHT + GAP) - GAP }}
      >
        <div
          className="absolute inset-x-0 grid"
          style={{
            top: first * (TILE_HEIGHT + GAP),
            gap: GAP,
            gridAutoRows: TILE_HEIGHT,
            gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
          }}
        >
          {entries.slice(first * columns, end * columns).map((entry, offset) => {
            const at = first * columns + offset;
            const isTabStop = at === reachable;
            return (
              <div
                key={entry.id}
                data-at={at}
                data-product={entry.tipo === 'producto' || undefined}
                className="relative"
              >
                {entry.tipo === 'producto' ? (
                  <ProductTile
                    product={entry.producto}
                    category={categories[entry.producto.categoryId]}
                    isTabStop={isTabStop}
                    onAdd={onAdd}
                    onRemoveOne={onRemoveOne}
                  />
                ) : (
                  <VariantGroupTile
                    group={entry.grupo}
                    variants={entry.variantes}
                    category={categories[entry.variantes[0]!.categoryId]}
                    isTabStop={isTabStop}
                    onChoose={onChoose}
                  />
                )}
                {at === foundAt && (
                  <Kbd className="absolute -top-2 right-5 hidden bg-card text-accent-tone group-has-[[data-search]:focus]/counter:inline-flex">
                    Enter
                  </Kbd>
                )}
              </div>
            );
          })}
        </div>
      </div>
    </div>
  );
});
