/** What reception decides about a proposed song. */
import { zonedDayStartUtc } from '@/common/days/calendar-days';
import { type JukeboxRejectReason, validateReviewDecision } from '@/common/rules/jukebox/review-rules';
import { findDuplicateSong } from '@/common/rules/jukebox/song-identity';
import type { Bookkeeper } from '../core/bookkeeper';
import { Refusal } from '../core/errors';
import { gymDay, gymZone } from '../core/gym-days';
import { findSong, type Jukebox, openRoundOf, type ProposedSong, requestRecord, songsOfRound } from './jukebox';
import { askForSong } from './jukebox-queue';

/**
 * One decision on one song. `mergeIntoId` is read only for a merge; `reason` and `note` are stored
 * only when a song is rejected or removed.
 */
export interface Review {
  requestId: string;
  decision: 'approve' | 'reject' | 'remove' | 'merge';
  reason?: JukeboxRejectReason | undefined;
  note?: string | undefined;
  mergeIntoId?: string | undefined;
  authorExternalMemberId?: string | undefined;
}

/**
 * `details` reach the client beside the code, so that it can show what stood in the way.
 */
const refuse = (code: string, message: string, details: object = {}) =>
  new Refusal(409, message, { code: `jukebox_${code}`, ...details });

/** The branch that the member entered last today; null when they aren't at the gym. */
function branchOfToday(keeper: Bookkeeper, memberId: string): string | null {
  // The gym's own midnight as a UTC instant: in a zone six hours behind UTC, the day starts at
  // 06:00Z.
  const midnight = new Date(zonedDayStartUtc(gymDay(keeper), gymZone(keeper))).toISOString();
  const entry = keeper.store.get<{ branch_id: string }>(
    `SELECT l.branch_id FROM members m JOIN gym_access_logs l ON l.user_id = m.user_id
     WHERE m.id = ? AND l.entry_time >= ? AND l.deleted_at IS NULL ORDER BY l.entry_time DESC LIMIT 1`,
    memberId,
    midnight,
  );
  return entry?.branch_id ?? null;
}

/**
 * Changes the song inside the jukebox and stamps the time; saving is left to whoever holds the
 * jukebox.
 */
function moveTo(keeper: Bookkeeper, song: ProposedSong, changes: Partial<ProposedSong>): void {
  Object.assign(song, changes, { statusChangedAt: keeper.clock.iso() });
}

/**
 * Both duplicate checks come before the first change, so a refused song stays pending.
 */
function approve(keeper: Bookkeeper, jukebox: Jukebox, song: ProposedSong, authorId: string | undefined) {
  const round = openRoundOf(jukebox);
  const inRound = findDuplicateSong(song, songsOfRound(jukebox, round.id));
  if (inRound) {
    const { id, title, artist } = inRound;
    const message = `«${title}» ya está en la ronda de esta semana. Al unirla se vuelve un voto y al socio le regresa su propuesta.`;
    throw refuse('duplicate_in_round', message, { existing: { id, title, artist } });
  }
  const official = jukebox.officialList.songs.map(({ id }) => findSong(jukebox, id)!);
  if (findDuplicateSong(song, official))
    throw refuse('duplicate_in_official', `«${song.title}» ya está en la lista oficial.`);
  // From here on `songsOfRound` includes this song, so the search for duplicates has to be over by
  // now.
  moveTo(keeper, song, { status: 'approved', roundId: round.id });

  // Without an author's id in the review, or while the jukebox is paused, the song is approved but
  // not queued.
  const branchId = authorId && jukebox.settings.active ? branchOfToday(keeper, authorId) : null;
  // `askForSong` returns false for a song that this branch played within the last hour; the
  // approval stands all the same.
  const autoQueued = branchId !== null && askForSong(keeper, jukebox, branchId, song, authorId!);
  return { autoQueued, ...(autoQueued && { autoQueuedBranchId: branchId }) };
}

/**
 * The target must be an approved song of the open round. The merged song is still pending, so it
 * can't be its own target.
 */
function merge(keeper: Bookkeeper, jukebox: Jukebox, song: ProposedSong, targetId: string | undefined): void {
  const target = songsOfRound(jukebox, openRoundOf(jukebox).id).find(({ id }) => id === targetId);
  if (!target)
    throw refuse('merge_target_unavailable', 'La canción con la que la quieres unir ya no está en la ronda.');
  // A song without votes yet counts as 0, so its first merge makes it 1.
  target.votes = (target.votes ?? 0) + 1;
  moveTo(keeper, song, { status: 'merged' });
}

export function reviewSong(keeper: Bookkeeper, jukebox: Jukebox, review: Review) {
  const fault = validateReviewDecision(review);
  if (fault) throw new Refusal(400, fault);
  const { requestId, decision, reason, note = '', authorExternalMemberId } = review;
  const song = findSong(jukebox, requestId);
  if (!song) throw new Refusal(404, 'Esa propuesta ya no existe.', { code: 'jukebox_request_not_found' });
  // An id that is left out passes. Once the member's account is gone, `memberId` is null and any
  // id given is refused.
  if (authorExternalMemberId && authorExternalMemberId !== song.memberId)
    throw new Refusal(400, ['authorExternalMemberId is not who proposed the song']);
  // Only an approved song can be removed; the other decisions need a pending one. Of two people
  // who decide on the same proposal, the second gets this refusal with the song's current state.
  if (song.status !== (decision === 'remove' ? 'approved' : 'pending'))
    throw refuse('already_reviewed', `«${song.title}» ya la revisó alguien más.`, { request: requestRecord(song) });

  let queued: { autoQueued: boolean; autoQueuedBranchId?: string | null } = { autoQueued: false };
  if (decision === 'approve') queued = approve(keeper, jukebox, song, authorExternalMemberId);
  else if (decision === 'merge') merge(keeper, jukebox, song, review.mergeIntoId);
  else {
    // `openRoundOf` is the current week's round, so a song approved last week can't be removed
    // after Sunday's close.
    if (decision === 'remove' && song.roundId !== openRoundOf(jukebox).id)
      throw refuse('round_closed', 'Esa ronda ya cerró: sus canciones ya no cambian.');
    const refusal = { reason: reason!, note: note.trim() };
    moveTo(keeper, song, { status: decision === 'remove' ? 'removed' : 'rejected', refusal });
    // Drops the wishes for it in every branch. The song itself stays in `songs`, where other
    // records still find it by id.
    jukebox.queue = jukebox.queue.filter(({ songId }) => songId !== song.id);
  }
  return { request: requestRecord(song), ...queued };
}
