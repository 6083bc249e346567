/** What every jukebox tab draws the same way: a song's square, its link, and the panel of a gym without the jukebox. */
import { ExternalLink, Music } from 'lucide-react';
import { openExternal } from '@/common/links/outside-links';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { JUKEBOX_DISABLED_TEXT } from '../client/jukebox-errors';
import type { JukeboxSongLink } from '../client/jukebox-records';
import { normalizeSongLink, songAvatar, songLinkProviderLabel } from './song-identity';

/**
 * Colours and initial come from the title alone, so two songs with the same title get the same
 * square. It is hidden from screen readers, which would otherwise read out a lone letter beside
 * the song.
 */
export function SongAvatar({ title, size = 'sm' }: { title: string; size?: 'sm' | 'lg' }) {
  const { from, to, initial } = songAvatar(title);
  return (
    <span
      aria-hidden
      className={mergeClassNames(
        'inline-flex shrink-0 items-center justify-center font-display font-bold text-white select-none',
        size === 'lg' ? 'size-20 rounded-card text-3xl' : 'size-10 rounded-control text-base',
      )}
      style={{ backgroundImage: `linear-gradient(135deg, ${from}, ${to})` }}
    >
      {initial}
    </span>
  );
}

interface ListenButtonProps {
  link: JukeboxSongLink | null;
  /** Shows the icon alone. */
  compacto?: boolean;
}

export function ListenButton({ link, compacto = false }: ListenButtonProps) {
  // Both a song without a link and an address that `normalizeSongLink` gives nothing for end in no
  // button. What opens later is the normalised address, not the raw `link.url`.
  const address = link && normalizeSongLink(link.url);
  if (!address) return null;
  // A link with provider `youtube` reads "Escuchar en YouTube"; a provider without a label reads
  // "Escuchar en el navegador".
  const label = `Escuchar en ${songLinkProviderLabel(link)}`;
  // When compact, the label moves from the button's content to `title` and `aria-label`, so that
  // the lone icon still has a name.
  return (
    <Button
      variant="secondary"
      outline
      size="small"
      icon={<ExternalLink aria-hidden />}
      title={compacto ? label : undefined}
      aria-label={compacto ? label : undefined}
      onClick={() => openExternal(address, label)}
    >
      {!compacto && label}
    </Button>
  );
}

/**
 * `jukeboxReadState` puts this in place of a tab's content when a read fails with `not_enabled`.
 */
export const JukeboxNotEnabledPanel = () => (
  <Card className="items-center gap-3 px-6 py-12 text-center">
    <span aria-hidden className="flex size-11 items-center justify-center rounded-card bg-recessed text-secondary">
      <Music className="size-5" />
    </span>
    <p className="font-semibold">{JUKEBOX_DISABLED_TEXT}</p>
  </Card>
);
