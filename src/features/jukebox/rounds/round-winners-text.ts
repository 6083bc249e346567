/** The winners of a round as a text to share. */
import { capitalized } from '@/common/text/words';
import type { JukeboxRound, JukeboxRoundWinner } from '../client/jukebox-records';
import { dayMonthText, songCreditText, winnersLabel } from '../songs/jukebox-texts';

/**
 * Sorts into a new array. ResultsTab passes rounds taken straight from the query data, which must
 * not be reordered in place.
 */
export const winnersByRank = ({ winners }: Pick<JukeboxRound, 'winners'>): JukeboxRoundWinner[] =>
  winners.toSorted((first, second) => first.rank - second.rank);

/** "Ana Ruiz · 12 votos" */
export const creditAndVotes = ({ song, votes }: JukeboxRoundWinner): string =>
  [songCreditText(song.credit), votes === 1 ? '1 voto' : `${votes} votos`].filter(Boolean).join(' · ');

/**
 * Gives a heading and one line for each winner, joined by line breaks, so three winners make four
 * lines. Without winners only the heading is left; ResultsTab offers the copy button only when
 * there are some.
 */
export function roundWinnersText(round: Pick<JukeboxRound, 'winners' | 'startsAt' | 'closesAt'>, zone: string): string {
  const winners = winnersByRank(round);
  const { corto } = winnersLabel(winners.length);
  const week = `${dayMonthText(round.startsAt, zone)} al ${dayMonthText(round.closesAt, zone)}`;
  return [
    `${capitalized(corto)} de la Rockola · semana del ${week}`,
    ...winners.map((winner) => {
      // The number written is the winner's own rank, not its position in the array.
      const { rank, song } = winner;
      return `${rank}. ${song.title} — ${song.artist} · ${creditAndVotes(winner)}`;
    }),
  ].join('\n');
}
