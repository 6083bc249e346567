/** The order of the catalogue. */
import {
  ArrowDownAZ,
  ArrowDownWideNarrow,
  ArrowUpAZ,
  ArrowUpNarrowWide,
  type LucideIcon,
  TrendingDown,
  TrendingUp,
} from 'lucide-react';
import { Button } from '@/common/ui/controls/button';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
} from '@/common/ui/overlays/dropdown-menu';
import { type CatalogOrder, ORDENES_DEL_CATALOGO } from './catalog-order';

/**
 * A Record over every CatalogOrder, so an order added to the list doesn't compile until it has an
 * icon here.
 */
const ICONS: Record<CatalogOrder, LucideIcon> = {
  'mas-vendidos': TrendingUp,
  'menos-vendidos': TrendingDown,
  'a-z': ArrowDownAZ,
  'z-a': ArrowUpAZ,
  'mas-stock': ArrowDownWideNarrow,
  'menos-stock': ArrowUpNarrowWide,
};

/**
 * The menu keeps no choice of its own: it shows `order` and reports a pick through `onChange`, so
 * the caller has to pass the new order back for the label and the marked item to change.
 */
interface CatalogSortMenuProps {
  order: CatalogOrder;
  onChange: (order: CatalogOrder) => void;
}

export function CatalogSortMenu({ order, onChange }: CatalogSortMenuProps) {
  // The fallback to the first entry keeps `current` defined for the label and the icon. That entry
  // is "mas-vendidos", the same order that is used when none is stored.
  const current = ORDENES_DEL_CATALOGO.find(({ value }) => value === order) ?? ORDENES_DEL_CATALOGO[0];
  // Looked up by `current` and not by `order`, so icon and label agree even after the fallback.
  const Icon = ICONS[current.value];
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <Button
            variant="neutral"
            size="small"
            text
            icon={<Icon aria-hidden />}
            aria-label={`Ordenar productos: ${current.label}`}
          />
        }
      >
        {current.label}
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuGroup>
          <DropdownMenuLabel>Ordenar por</DropdownMenuLabel>
          <DropdownMenuRadioGroup value={order} onValueChange={(value) => onChange(value as CatalogOrder)}>
            {ORDENES_DEL_CATALOGO.map(({ value, label }) => (
              <DropdownMenuRadioItem key={value} value={value}>
                {label}
              </DropdownMenuRadioItem>
            ))}
          </DropdownMenuRadioGroup>
        </DropdownMenuGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
