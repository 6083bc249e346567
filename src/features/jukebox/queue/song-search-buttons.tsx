/** Leads from a song of the queue to the program that plays the music. */
import { Copy, Search } from 'lucide-react';
import { openExternal } from '@/common/links/outside-links';
import { Button } from '@/common/ui/controls/button';
import { copyText } from '@/common/ui/controls/copy-text';
import { type Player, PLAYER_NAMES, playerSearchLink, playerSearchText } from './player-search';

interface SongSearchButtonsProps {
  song: { title: string; artist: string };
  /** The player of this computer; null when it has no search that can be opened. */
  donde: Player | null;
}

const ICON_BUTTON = { variant: 'neutral', size: 'small', text: true } as const;
const COPY = 'Copiar título y artista';

export function SongSearchButtons({ song, donde }: SongSearchButtonsProps) {
  const text = playerSearchText(song);
  if (!text) return null;
  const search = donde && `Buscar en ${PLAYER_NAMES[donde]}`;
  return (
    <div role="group" aria-label="Encontrar la canción" className="flex">
      {search && (
        <Button
          {...ICON_BUTTON}
          icon={<Search aria-hidden />}
          title={search}
          aria-label={search}
          onClick={() => openExternal(playerSearchLink(donde, text), search)}
        />
      )}
      <Button
        {...ICON_BUTTON}
        icon={<Copy aria-hidden />}
        title={COPY}
        aria-label={COPY}
        onClick={() =>
          void copyText(text, {
            success: `Copiado: ${text}`,
            failure: 'No se pudo copiar. Escríbela a mano en el buscador.',
          })
        }
      />
    </div>
  );
}
