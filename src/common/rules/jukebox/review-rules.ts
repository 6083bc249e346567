/** What reception may decide about a proposed song, and what each decision must say. */

export type JukeboxReviewDecision = 'approve' | 'reject' | 'remove' | 'merge';

export const JUKEBOX_REJECT_REASON_OPTIONS = [
  { value: 'explicit_lyrics', label: 'Groserías o letra explícita' },
  { value: 'inappropriate', label: 'Inapropiada para el gym' },
  { value: 'not_found', label: 'No la encontramos' },
  { value: 'other', label: 'Otro' },
] as const;

export type JukeboxRejectReason = (typeof JUKEBOX_REJECT_REASON_OPTIONS)[number]['value'];

/** Characters, counted after trimming. */
export const REVIEW_NOTE_MAX_LENGTH = 280;

interface ReviewDecision {
  decision: JukeboxReviewDecision;
  reason?: JukeboxRejectReason | null | undefined;
  note?: string | undefined;
  /** The request already in the round. */
  mergeIntoId?: string | undefined;
}

/** The first thing wrong with a decision; null when it may be sent. */
export function validateReviewDecision({ decision, reason, note = '', mergeIntoId }: ReviewDecision): string | null {
  if (decision === 'merge') return mergeIntoId ? null : 'Elige con qué canción unirla.';
  if (decision === 'approve') return null;
  const written = note.trim();
  if (!reason) return 'Elige un motivo.';
  if (reason === 'other' && written === '') return 'Con «Otro», escribe el motivo en la nota.';
  if (written.length > REVIEW_NOTE_MAX_LENGTH) return `La nota no puede pasar de ${REVIEW_NOTE_MAX_LENGTH} caracteres.`;
  return null;
}
