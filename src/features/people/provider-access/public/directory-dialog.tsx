/** The directory of verified providers: finds one and adds it to the gym's list, with their access to the portal. */
import { useState } from 'react';
import { messageForUser } from '@/common/async/action-error';
import type { Read } from '@/common/async/read';
import { useAction } from '@/common/async/use-action';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { Button } from '@/common/ui/controls/button';
import { EmptyNotice, FailedNotice } from '@/common/ui/feedback/data-view';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { useDebouncedValue } from '@/common/ui/hooks/use-debounced-value';
import {
  Dialog,
  DialogCancel,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/common/ui/overlays/dialog';
import { PORTAL_TEXTS, type PortalKind } from '../portal-texts';

export interface DirectoryEntry {
  id: string;
  name: string;
  company: string | null;
  specialties: string | null;
  city: string | null;
  state: string | null;
  alreadyAdded: boolean;
}

/**
 * The dialog gets its data through these two hooks, so it doesn't know which kind of provider it
 * lists. Both are called at every render, so they must keep to the rules of hooks, and a caller
 * shouldn't swap one source for another while the dialog is mounted.
 */
export interface DirectorySource {
  /**
   * With `enabled` false, as when the dialog is closed or the network is blocked, no query is
   * wanted.
   */
  useBusqueda: (text: string, city: string, enabled: boolean) => Read<DirectoryEntry[]>;
  useAgregar: () => {
    mutateAsync: (id: string) => Promise<unknown>;
    isPending: boolean;
    /**
     * The id given to the latest `mutateAsync`; it tells which row's button shows the progress.
     */
    variables: string | undefined;
  };
}

interface DirectoryDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  tipo?: PortalKind;
  fuente: DirectorySource;
}

const TYPING_PAUSE_MS = 300;

/**
 * Drops null and empty parts, so no separator is left dangling. It can be nested: no specialties,
 * city "Puebla" and no state give "Puebla", and nothing at all gives an empty string, for which
 * the row has its own text.
 */
const joined = (separator: string, ...parts: (string | null)[]) => parts.filter(Boolean).join(separator);

export function DirectoryDialog({ open, onOpenChange, tipo = 'mantenimiento', fuente }: DirectoryDialogProps) {
  const texts = PORTAL_TEXTS[tipo];
  const network = useOnlineOnlyAction();
  const [text, setText] = useState('');
  const [city, setCity] = useState('');
  // The inputs show `text` and `city` at once, while the search gets only these delayed values, so
  // it doesn't ask for each letter.
  const settledText = useDebouncedValue(text, TYPING_PAUSE_MS);
  const settledCity = useDebouncedValue(city, TYPING_PAUSE_MS);
  const found = fuente.useBusqueda(settledText, settledCity, open && !network.blocked);
  const adding = fuente.useAgregar();

  // Handles its own failure with a toast, so the error goes no further and the refresh below is
  // reached either way.
  const choosing = useAction(async ({ id, name }: DirectoryEntry) => {
    try {
      await adding.mutateAsync(id);
      toast.success(`${name} ya está en tu lista, con su acceso al portal`);
    } catch (error) {
      toast.error(messageForUser(error, 'No se pudo agregar'));
    }
    // Also after a failure, since the entry may have been added or changed meanwhile.
    // `alreadyAdded` comes from the search result, so only this refresh turns the button into "En
    // tu lista". It isn't awaited: the action ends without waiting for it.
    void found.refetch();
  });

  // The order of the checks matters. A blocked network comes first, because the query is then
  // switched off and its missing data would otherwise look like a failure. Loading comes before
  // the failure notice for the same reason. Data that is there is shown even if the query also
  // holds an error.
  function results() {
    if (network.blocked)
      return <EmptyNotice title={`${network.reason || 'Sin conexión.'} El directorio se consulta con internet.`} />;
    if (found.isLoading)
      return (
        <div role="status">
          <span className="sr-only">Buscando…</span>
          <SkeletonLines lines={5} />
        </div>
      );
    if (!found.data)
      return (
        <FailedNotice
          title="No se pudo consultar el directorio"
          message={found.error?.message}
          retry={() => void found.refetch()}
          retrying={found.isFetching}
        />
      );
    // An empty list means two things: with a text or a city typed nobody matches, and with both
    // blank the directory itself has no entries yet.
    if (found.data.length === 0)
      return <EmptyNotice title={text.trim() || city.trim() ? 'Nadie coincide con esa búsqueda.' : texts.vacio} />;
    // One entry is added at a time: while an addition runs every button is disabled, and only the
    // one whose id matches `adding.variables` shows it as loading.
    return (
      <ul aria-label="Proveedores del directorio" className="divide-y divide-line">
        {found.data.map((entry) => (
          <li key={entry.id} className="flex items-center justify-between gap-3 py-2.5">
            <div className="min-w-0">
              <p className="truncate font-medium">{joined(' · ', entry.name, entry.company)}</p>
              <p className="text-sm text-secondary">
                {joined(' · ', entry.specialties, joined(', ', entry.city, entry.state)) || 'Sin especialidad'}
              </p>
            </div>
            {entry.alreadyAdded ? (
              <span className="shrink-0 text-sm text-secondary">En tu lista</span>
            ) : (
              <Button
                variant="neutral"
                size="small"
                aria-label={`Agregar a ${entry.name}`}
                isLoading={adding.isPending && adding.variables === entry.id}
                disabled={adding.isPending}
                onClick={() => choosing.mutate(entry)}
              >
                Agregar
              </Button>
            )}
          </li>
        ))}
      </ul>
    );
  }

  // Only the results scroll; the search fields and the footer stay in place, and the fixed height
  // keeps the dialog from jumping as the results change.
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="h-[min(640px,85dvh)] overflow-hidden">
        <DialogHeader>
          <DialogTitle>Directorio de proveedores</DialogTitle>
          <DialogDescription>{texts.descripcion}</DialogDescription>
        </DialogHeader>
        <div className="grid grid-cols-[2fr_1fr] gap-2">
          <Input
            type="search"
            aria-label={`Buscar por ${texts.buscar.toLowerCase()}`}
            placeholder={texts.buscar}
            value={text}
            onChange={({ target }) => setText(target.value)}
          />
          <Input
            type="search"
            aria-label="Ciudad o estado"
            placeholder="Ciudad"
            value={city}
            onChange={({ target }) => setCity(target.value)}
          />
        </div>
        <div className="flex min-h-0 flex-1 flex-col overflow-y-auto pr-1">{results()}</div>
        <DialogFooter>
          <DialogCancel>Cerrar</DialogCancel>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
