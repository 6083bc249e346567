/** The catalogue's categories in one row, however many there are; what doesn't fit waits behind a button. */
import { useCallback, useLayoutEffect, useRef, useState } from 'react';
import { mergeClassNames } from '@/common/ui/class-names';
import { TabCount } from '@/common/ui/controls/tabs';
import {
  DropdownMenu,
  DropdownMenuCheckedItem,
  DropdownMenuContent,
  DropdownMenuTrigger,
} from '@/common/ui/overlays/dropdown-menu';
import { CATEGORY_TEXT, estiloDeCategoria } from '@/features/inventory/categories/public/category-look';
import { type CategoryChip, chipsThatFit, splitChips } from './category-chips';

/**
 * shrink-0 and whitespace-nowrap hold a chip at the width of its own text. The buttons, the menu
 * trigger and the invisible copies share this string, so a width measured on a copy is valid for
 * the chip in sight.
 */
const CHIP =
  'inline-flex h-7 shrink-0 items-center gap-1.5 rounded-[6.5px] px-2.5 text-sm whitespace-nowrap text-secondary select-none hover:bg-hovered';
/**
 * font-medium makes the text wider, which is why the row of copies carries it too: each chip is
 * measured as wide as it gets when it's active.
 */
const ACTIVE_CHIP = 'bg-thumb font-medium text-main shadow-[0_1px_2px_rgb(var(--shade)/16%)] hover:bg-thumb';
const DOT = `size-2 shrink-0 rounded-full bg-current ${CATEGORY_TEXT}`;

const Dot = ({ config: { color, colorDark } }: CategoryChip) => (
  <span aria-hidden style={estiloDeCategoria(color, colorDark)} className={DOT} />
);

const CategoryChipLabel = ({ chip }: { chip: CategoryChip }) => (
  <>
    <Dot {...chip} />
    {chip.config.label}
    <TabCount>{chip.cantidad}</TabCount>
  </>
);

interface CategoryFilterBarProps {
  chips: readonly CategoryChip[];
  /** Products in all. */
  total: number;
  /** Empty for all. */
  activeId: string;
  onChange: (categoryId: string) => void;
}

/**
 * Shows three dots at most, however many chips wait. The measured copy gets the whole list, so
 * with 12 chips it measures "12 más" even if the real button later says "7 más"; its number never
 * has fewer digits than the one shown.
 */
const OverflowLabel = ({ hidden }: { hidden: readonly CategoryChip[] }) => (
  <>
    <span className="flex -space-x-0.5">
      {hidden.slice(0, 3).map((chip) => (
        <Dot key={chip.id} {...chip} />
      ))}
    </span>
    {hidden.length} más
  </>
);

export function CategoryFilterBar({ chips, total, activeId, onChange }: CategoryFilterBarProps) {
  const bar = useRef<HTMLDivElement>(null);
  const copies = useRef<HTMLDivElement>(null);
  // Starts as if every chip fitted; the layout effect corrects it before the browser paints.
  const [count, setCount] = useState(chips.length);

  const measure = useCallback(() => {
    const [all = 0, overflow = 0, ...widths] = Array.from(copies.current!.children, (item) => item.clientWidth);
    setCount(chipsThatFit({ room: bar.current!.clientWidth, all, overflow, chips: widths }));
  }, []);
  // Measuring holds up the drawing: only for other texts, not for every sale.
  const texts = chips.map(({ config, cantidad }) => `${config.label} ${cantidad}`).join();
  useLayoutEffect(measure, [measure, texts, total]);
  // Covers changes of width that come without new texts, such as a resized window.
  useLayoutEffect(() => {
    const resized = new ResizeObserver(measure);
    resized.observe(bar.current!);
    return () => resized.disconnect();
  }, [measure]);

  // With A, B and C in sight and D active, the row becomes A, B, D and C moves to the menu. With a
  // count of 0 nothing is swapped, and the active chip is found in the menu with its check.
  const { shown, hidden } = splitChips(chips, count, activeId);
  const toggle = (id: string) => onChange(id === activeId ? '' : id);
  return (
    <div ref={bar} className="relative min-w-0 flex-1 overflow-hidden">
      <div role="group" aria-label="Categorías" className="inline-flex gap-0.5 rounded-control bg-recessed p-0.5">
        <button
          type="button"
          aria-pressed={activeId === ''}
          onClick={() => onChange('')}
          className={mergeClassNames(CHIP, activeId === '' && ACTIVE_CHIP)}
        >
          Todos <TabCount>{total}</TabCount>
        </button>
        {shown.map((chip) => (
          <button
            key={chip.id}
            type="button"
            aria-pressed={chip.id === activeId}
            onClick={() => toggle(chip.id)}
            className={mergeClassNames(CHIP, chip.id === activeId && ACTIVE_CHIP)}
          >
            <CategoryChipLabel chip={chip} />
          </button>
        ))}
        {hidden.length > 0 && (
          <DropdownMenu>
            <DropdownMenuTrigger className={CHIP}>
              <OverflowLabel hidden={hidden} />
            </DropdownMenuTrigger>
            <DropdownMenuContent>
              {hidden.map((chip) => (
                <DropdownMenuCheckedItem key={chip.id} checked={chip.id === activeId} onClick={() => toggle(chip.id)}>
                  <chip.config.icon
                    aria-hidden
                    style={estiloDeCategoria(chip.config.color, chip.config.colorDark)}
                    className={CATEGORY_TEXT}
                  />
                  <span className="flex-1">{chip.config.label}</span>
                  <TabCount>{chip.cantidad}</TabCount>
                </DropdownMenuCheckedItem>
              ))}
            </DropdownMenuContent>
          </DropdownMenu>
        )}
      </div>
      <div ref={copies} aria-hidden className="invisible absolute top-0 left-0 flex font-medium">
        <span className={CHIP}>
          Todos <TabCount>{total}</TabCount>
        </span>
        <span className={CHIP}>
          <OverflowLabel hidden={chips} />
        </span>
        {chips.map((chip) => (
          <span key={chip.id} className={CHIP}>
            <CategoryChipLabel chip={chip} />
          </span>
        ))}
      </div>
    </div>
  );
}
