/** The search box of a table. What is typed shows at once and applies after a pause, or with Enter. */
import { useEffect, useRef, useState, type Ref } from 'react';
import { Input } from '../ui/fields/input';
import { useLatestRef } from '../ui/hooks/use-latest-ref';

const PAUSE_MS = 500;

interface TableSearchProps {
  onSearch: (text: string) => void;
  /** The down arrow, which moves the focus to the rows. */
  onLeave: () => void;
  onEnter: () => void;
  ref: Ref<HTMLInputElement>;
}

export function TableSearch({ onSearch, onLeave, onEnter, ref }: TableSearchProps) {
  const [text, setText] = useState('');
  const search = useLatestRef(onSearch);
  const pause = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(pause.current), []);

  const searchAfter = (wanted: string, waitMs: number) => {
    clearTimeout(pause.current);
    if (waitMs === 0) search.current(wanted);
    else pause.current = setTimeout(() => search.current(wanted), waitMs);
  };
  return (
    <Input
      ref={ref}
      type="search"
      placeholder="Buscar..."
      aria-label="Buscar"
      className="h-9 w-72 max-xl:w-56"
      value={text}
      onChange={(event) => {
        setText(event.target.value);
        searchAfter(event.target.value, PAUSE_MS);
      }}
      onClear={() => {
        setText('');
        searchAfter('', 0);
      }}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' && event.key !== 'ArrowDown') return;
        event.preventDefault();
        // Also before the focus goes to the rows: they would be those of the search before.
        searchAfter(text, 0);
        if (event.key === 'ArrowDown') onLeave();
        else onEnter();
      }}
    />
  );
}
