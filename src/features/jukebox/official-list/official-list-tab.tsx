/** The gym's own playlist, made of songs that won a round. */
import { ArrowDown, ArrowUp, Copy, Save, X } from 'lucide-react';
import type { MouseEvent, ReactNode } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { LIST_NOTE_MAX_LENGTH } from '@/common/rules/jukebox/jukebox-limits';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { useOfficialList } from '../client/jukebox-queries';
import type { JukeboxOfficialList } from '../client/jukebox-records';
import { copyToClipboard, JukeboxAlert, JukeboxEmptyState } from '../songs/jukebox-notices';
import { jukeboxReadState } from '../songs/jukebox-read-state';
import { officialListCopyText } from '../songs/jukebox-texts';
import { ListenButton, SongAvatar } from '../songs/song-pieces';
import { draftOf, moveSong, removeSong } from './official-list-draft';
import type { OfficialListEditing } from './use-official-list-draft';

/**
 * The editing state comes from the parent, so the draft doesn't live in this component. The order
 * of the checks matters: the read state returns its own element when there is something to show
 * instead of the list, and only then is the absence of data taken for an abandoned read.
 */
export function OfficialListTab({ editing }: { editing: OfficialListEditing }) {
  const list = useOfficialList();
  const missing = jukeboxReadState(list);
  if (missing) return missing;
  // A read that was given up has neither failed nor answered.
  if (!list.data) return <JukeboxAlert>No pudimos cargar la lista oficial.</JukeboxAlert>;
  return <OfficialList server={list.data.data} editing={editing} />;
}

/**
 * Shows the draft if there is one and the server's list otherwise. Edits hand `change` the
 * server's list and a function of the current draft, not a finished draft, so they don't write
 * back the copy that this render happened to show. Someone without the edit permission gets the
 * same rows, with no row buttons and with the note as plain text.
 */
function OfficialList({ server, editing }: { server: JukeboxOfficialList; editing: OfficialListEditing }) {
  const { draft, change, isSaving } = editing;
  const { hasAccess: mayEdit } = usePermissionGuard({ access: 'jukebox.official_list.edit' });
  const network = useOnlineOnlyAction();
  // draftOf turns a missing note into an empty string, so the input below has a string as its
  // value from the start, and trim() can be called on it.
  const { songs, note } = draft ?? draftOf(server);
  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-2">
        <Button
          variant="neutral"
          icon={<Copy aria-hidden />}
          disabled={songs.length === 0}
          onClick={() => void copyToClipboard(officialListCopyText(songs, note), 'La lista oficial')}
        >
          Copiar como texto
        </Button>
        {mayEdit && draft && (
          <div className="ml-auto flex gap-2">
            <Button variant="neutral" disabled={isSaving} onClick={editing.discard}>
              Descartar cambios
            </Button>
            <Button
              icon={<Save aria-hidden />}
              isLoading={isSaving}
              disabledReason={network.reason}
              onClick={() => editing.save(draft)}
            >
              Guardar lista
            </Button>
          </div>
        )}
      </div>
      <Card className="p-2">
        {songs.length === 0 ? (
          <JukeboxEmptyState
            titulo="La lista oficial está vacía"
            detalle="Agrega ganadoras desde «Resultados», cuando se revele una ronda."
          />
        ) : (
          <ol aria-label="Lista oficial">
            {songs.map(({ song, addedByName }, place) => (
              <li key={song.id} className="flex items-center gap-3 border-line p-2 not-first:border-t">
                <span className="w-6 text-right font-semibold text-secondary tabular-nums">{place + 1}</span>
                <SongAvatar title={song.title} />
                <div className="min-w-0 flex-1">
                  <p className="truncate font-medium">{song.title}</p>
                  <p className="truncate text-sm text-secondary">
                    {[song.artist, addedByName && `la agregó ${addedByName}`].filter(Boolean).join(' · ')}
                  </p>
                </div>
                <ListenButton link={song.link} compacto />
                {mayEdit && (
                  <div className="flex">
                    <RowButton
                      name={`Subir ${song.title}`}
                      isOff={isSaving}
                      isAtEnd={place === 0}
                      onClick={() => change(server, (current) => moveSong(current, place, -1))}
                    >
                      <ArrowUp aria-hidden />
                    </RowButton>
                    <RowButton
                      name={`Bajar ${song.title}`}
                      isOff={isSaving}
                      isAtEnd={place === songs.length - 1}
                      onClick={() => change(server, (current) => moveSong(current, place, 1))}
                    >
                      <ArrowDown aria-hidden />
                    </RowButton>
                    <RowButton
                      name={`Quitar ${song.title} de la lista`}
                      isOff={isSaving}
                      onClick={(event) => {
                        // Has to come before the change: the neighbours are looked up from this
                        // row, which must still be in the page. The removal itself goes by id and
                        // the moves by place, because moveSong swaps two positions.
                        focusNeighbour(event.currentTarget);
                        change(server, (current) => removeSong(current, song.id));
                      }}
                    >
                      <X aria-hidden />
                    </RowButton>
                  </div>
                )}
              </li>
            ))}
          </ol>
        )}
      </Card>
      {mayEdit ? (
        <Field label="Nota de la lista (opcional)" className="max-w-xl">
          <Input
            value={note}
            maxLength={LIST_NOTE_MAX_LENGTH}
            placeholder="Ej.: suena de 6 a 9 a.m."
            disabled={isSaving}
            onChange={({ target }) => change(server, (current) => ({ ...current, note: target.value }))}
          />
        </Field>
      ) : (
        note.trim() && <p className="px-1">{note}</p>
      )}
    </div>
  );
}

/** The row goes away with its focused button: the same button of the next one takes the focus. */
function focusNeighbour(button: HTMLElement) {
  // The assertion holds because the remove button is only drawn inside a list item. Another use
  // outside a list would fail here.
  const row = button.closest('li')!;
  // With rows A, B and C, removing B focuses the button of C, and removing C, the last one, goes
  // back to B. When the only row is removed there is no neighbour, and the focus isn't moved.
  const neighbour = row.nextElementSibling ?? row.previousElementSibling;
  // The remove button closes its group, which is what `button:last-child` relies on. A button
  // placed after it would receive the focus in its stead.
  neighbour?.querySelector<HTMLElement>('button:last-child')?.focus();
}

interface RowButtonProps {
  name: string;
  /**
   * Truly disables the button, as during a save, when the draft being sent must not change.
   */
  isOff: boolean;
  /** Disabled too, but a button that a move brings there keeps the focus. */
  isAtEnd?: boolean;
  /**
   * Receives the event so that the remove button can pass on its own element, from which the row
   * is found.
   */
  onClick: (event: MouseEvent<HTMLButtonElement>) => void;
  children: ReactNode;
}

/**
 * At an end only aria-disabled is set, so the button can still be focused and clicked. Such a
 * click is harmless to the order, because moveSong returns the draft as it was when there is no
 * song to swap with. Rows are keyed by song id, so a button stays with its song as it moves:
 * 'Subir' pressed on the second song arrives at place 0 as the same button, now marked as at the
 * end. `|| undefined` leaves the attribute out elsewhere instead of writing "false".
 */
const RowButton = ({ name, isOff, isAtEnd = false, onClick, children }: RowButtonProps) => (
  <Button
    variant="neutral"
    text
    size="small"
    aria-label={name}
    title={name}
    disabled={isOff}
    aria-disabled={isAtEnd || undefined}
    onClick={onClick}
  >
    {children}
  </Button>
);
