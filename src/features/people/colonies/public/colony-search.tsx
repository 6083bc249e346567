/** Picks the neighbourhood of an address by its name or postal code. */
import { MapPin } from 'lucide-react';
import type { ReactNode } from 'react';
import { unwrapRead } from '@/common/async/read';
import { SearchPicker, SHORTEST_SEARCH, useSearchText } from '@/common/ui/fields/search-picker';
import { type Colony, useColonySearch } from './use-colonies';

interface ColonySearchProps {
  value: Colony | null;
  onChange: (colony: Colony | null) => void;
  placeholder?: string;
  className?: string;
  disabled?: boolean;
  error?: ReactNode;
}

export function ColonySearch({
  value,
  onChange,
  placeholder = 'Escribe para buscar colonia...',
  ...rest
}: ColonySearchProps) {
  const search = useSearchText();
  // Only the settled text reaches the query, so the replica isn't asked at every key. The typed
  // text is what the field shows.
  const found = unwrapRead(useColonySearch(search.settled));
  // The typed text is tested too: once the field is emptied, by hand or by a choice, the former
  // results disappear at once, although the settled text may still lag behind.
  const colonies = (search.typed && found.data) || [];
  // While somebody types, the picker counts as searching, so it needn't report on a former text.
  // The empty text has three cases: long enough shows the read's error or that nothing was found,
  // shorter asks for more characters, and nothing typed invites a search.
  return (
    <SearchPicker
      {...rest}
      text={search.typed}
      onTextChange={search.setTyped}
      isSearching={found.isLoading || search.isTyping}
      options={colonies.map(({ id, name, postalCode, zone }) => ({
        id,
        content: <ColonyLine colony={{ id, name, postalCode, zone }} />,
        // Emptying the text closes the search before the parent hears of the choice. Only the four
        // fields of a Colony are passed on.
        onPick: () => {
          search.setTyped('');
          onChange({ id, name, postalCode, zone });
        },
      }))}
      emptyText={
        search.typed.length >= SHORTEST_SEARCH
          ? (found.error?.message ?? 'No se encontraron colonias con ese criterio')
          : search.typed
            ? 'Escribe al menos 2 caracteres para buscar'
            : 'Escribe para buscar colonias'
      }
      chosen={value && <ColonyLine colony={value} />}
      onClear={() => onChange(null)}
      clearLabel="Quitar colonia"
      placeholder={placeholder}
    />
  );
}

/**
 * Serves the options and the chosen colony alike. A colony without a zone shows its postal code
 * alone, with no dash after it.
 */
const ColonyLine = ({ colony: { name, postalCode, zone } }: { colony: Colony }) => (
  <>
    <MapPin aria-hidden className="size-4 shrink-0 text-accent-tone" />
    <span className="min-w-0 flex-1 leading-tight">
      <span className="block truncate">{name}</span>
      <span className="block truncate text-xs leading-tight text-secondary">
        C.P. {postalCode}
        {zone && ` - ${zone}`}
      </span>
    </span>
  </>
);
