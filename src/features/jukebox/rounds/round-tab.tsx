/** "En la ronda": the songs that members vote on this week, as they would rank if it closed now. */
import { Heart, Image } from 'lucide-react';
import { useMemo, useState } from 'react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Card } from '@/common/ui/display/card';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { useOpenRound } from '../client/jukebox-queries';
import type { JukeboxRequest } from '../client/jukebox-records';
import { authorIdsOf, authorNameOf, useMemberNames } from '../requests/member-names';
import { useReviewRequestMutation } from '../requests/review-requests';
import { ShareImageDialog } from '../share-image/share-image-dialog';
import { JukeboxEmptyState } from '../songs/jukebox-notices';
import { jukeboxReadState } from '../songs/jukebox-read-state';
import { votingClosesText } from '../songs/jukebox-texts';
import { rankRoundSongs, wouldWinCount } from '../songs/song-identity';
import { ListenButton, SongAvatar } from '../songs/song-pieces';
import { RemoveSongDialog } from './remove-song-dialog';

/**
 * Reads the open round with its approved requests, ranks them once and hands that same ranking to
 * the rows and to the share picture, so both show one order. Removing a song goes from a row's
 * button to the dialog held in removal, and from there to the shared review mutation.
 */
export function RoundTab() {
  const { rounds, abierta, aprobadas } = useOpenRound();
  const approved = aprobadas.data?.data;
  // The fallback array is made inside the memo, so the ranking is worked out again only when the
  // query brings other data, not on each render.
  const ranked = useMemo(() => rankRoundSongs(approved ?? []), [approved]);
  // Names are looked up for the authors of the approved songs. A row whose author has no name to
  // show just leaves that part out, since empty parts are filtered before joining.
  const { members } = useMemberNames(authorIdsOf(approved));
  const zone = useGymTimeZone();
  const network = useOnlineOnlyAction();
  // Removing needs its own permission, apart from the one that guards the picture button, so a
  // user may see either button without the other.
  const { hasAccess: canRemove } = usePermissionGuard({ access: 'jukebox.requests.review' });
  // One mutation serves the whole tab. While a review is on its way, isPending disables "Quitar"
  // in each row and tells the dialog that it is sending, so a second removal cannot start from
  // here meanwhile.
  const { review, isPending } = useReviewRequestMutation();
  // Holds the song that the dialog is about. The dialog is rendered once, outside the list, and
  // only while there is a subject.
  const removal = useDialogFor<JukeboxRequest>();
  const [isSharing, setSharing] = useState(false);

  // Both queries must have something to show before the list is drawn. This return has to stay
  // below the hooks, or their number would change between renders.
  const missing = jukeboxReadState(rounds, aprobadas);
  if (missing) return missing;
  // Says how many places from the top get the accent colour. If it gives 5, the indexes 0 to 4 are
  // marked, which are the places 1 to 5.
  const winners = wouldWinCount(ranked);
  // A song whose votes are null gets no badge, while 0 votes are shown as 0. The key on the
  // removal dialog makes React build it anew when removal.key changes, so a reason or note typed
  // for one song does not carry over. The share dialog stays mounted and is opened by its flag
  // alone.
  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center justify-between gap-2 px-1">
        <p className="text-secondary">{abierta && votingClosesText(abierta.closesAt, zone)}</p>
        <PermissionGuard access="jukebox.requests">
          <Button
            variant="neutral"
            icon={<Image aria-hidden />}
            disabledReason={ranked.length === 0 && 'Aún no hay canciones en la ronda'}
            onClick={() => setSharing(true)}
          >
            Imagen para Instagram
          </Button>
        </PermissionGuard>
      </div>
      <Card>
        {ranked.length === 0 ? (
          <JukeboxEmptyState
            titulo="Aún no hay canciones en la ronda de esta semana"
            detalle="Las que apruebes en «Por revisar» entran aquí."
          />
        ) : (
          <ol aria-label="Canciones de la ronda" className="divide-y divide-line px-4 py-1">
            {ranked.map((song, index) => (
              <li key={song.id} className="flex items-center gap-3 py-2">
                <span
                  role="img"
                  aria-label={`Lugar ${index + 1}`}
                  className={mergeClassNames(
                    'w-6 text-center font-display text-lg font-bold tabular-nums',
                    index < winners ? 'text-accent-tone' : 'text-secondary',
                  )}
                >
                  {index + 1}
                </span>
                <SongAvatar title={song.title} />
                <div className="min-w-0 flex-1">
                  <p className="truncate font-medium">{song.title}</p>
                  <p className="truncate text-sm text-secondary">
                    {[song.artist, authorNameOf(song, members)].filter(Boolean).join(' · ')}
                  </p>
                </div>
                {song.votes !== null && (
                  <Badge role="img" aria-label={`${song.votes} me gusta`} className="tabular-nums">
                    <Heart aria-hidden className="fill-current text-danger" />
                    {song.votes}
                  </Badge>
                )}
                <ListenButton link={song.link} compacto />
                {canRemove && (
                  <Button
                    variant="danger"
                    text
                    size="small"
                    disabledReason={network.reason}
                    disabled={isPending}
                    onClick={() => removal.show(song)}
                  >
                    Quitar
                  </Button>
                )}
              </li>
            ))}
          </ol>
        )}
      </Card>
      {removal.subject && (
        <RemoveSongDialog
          key={removal.key}
          {...removal.dialog}
          song={removal.subject}
          review={review}
          isSending={isPending}
          offlineReason={network.reason}
        />
      )}
      <ShareImageDialog open={isSharing} aprobadas={ranked} ronda={abierta} onClose={() => setSharing(false)} />
    </div>
  );
}
