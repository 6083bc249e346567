/** What the three tabs share: a card with the filters above a table that scrolls in it. */
import { type ReactNode, type RefObject, useRef } from 'react';
import { Card } from '@/common/ui/display/card';
import { Input } from '@/common/ui/fields/input';

interface SearchFieldProps {
  placeholder: string;
  value: string;
  onChange: (text: string) => void;
}

/**
 * The placeholder is also the accessible name, since there is no visible label. Clearing reports
 * an empty text through the same `onChange`, so callers handle one case.
 */
export const SearchField = ({ placeholder, value, onChange }: SearchFieldProps) => (
  <Input
    type="search"
    placeholder={placeholder}
    aria-label={placeholder}
    value={value}
    onChange={(event) => onChange(event.target.value)}
    onClear={() => onChange('')}
    className="h-9 w-56"
  />
);

/**
 * `children` is a function because the table needs the element that scrolls, which this card owns.
 */
interface TabCardProps {
  toolbar: ReactNode;
  children: (scroller: RefObject<HTMLDivElement | null>) => ReactNode;
}

export function TabCard({ toolbar, children }: TabCardProps) {
  // Still null during the first render, so content may read it only in effects or handlers. Scroll
  // anchoring is off on that element, so the browser doesn't shift the position itself when rows
  // change height.
  const scroller = useRef<HTMLDivElement>(null);
  return (
    <Card className="min-h-80 flex-1 overflow-hidden">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2 p-3">{toolbar}</div>
      <div ref={scroller} className="min-h-0 flex-1 overflow-auto [overflow-anchor:none]">
        {children(scroller)}
      </div>
    </Card>
  );
}

/** At the right end of the filters. */
export const Totals = ({ children }: { children: ReactNode }) => (
  <p className="ml-auto flex items-center gap-3 text-sm text-secondary tabular-nums">{children}</p>
);
