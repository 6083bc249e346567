import { expect, test } from 'vitest';
import { sampleRequest } from '../testing/jukebox-samples';
import { fitHeadlineSize, fitTextWithEllipsis } from './draw-share-image';
import { buildShareBoard, roundWeekNumber, shareImageLayout } from './share-board';
import { type BrandShades, shareImagePalette } from './share-palette';

/**
 * One song for each argument, with ids s0, s1 and so on in the order given.
 */
const songs = (...votes: (number | null)[]) =>
  votes.map((count, index) => sampleRequest(`s${index}`, { votes: count }));

test('the picture holds the most voted songs and counts the others', () => {
  // Seven songs for six rows: the one with 0 votes is left over. Shares are of the top count, 4,
  // so 3 votes give 0.75.
  const board = buildShareBoard(songs(1, 4, 2, 0, 4, 3, 1), 'post');
  expect(board.filas.map(({ lugar, votos, proporcion }) => [lugar, votos, proporcion])).toEqual([
    [1, 4, 1],
    [2, 4, 1],
    [3, 3, 0.75],
    [4, 2, 0.5],
    [5, 1, 0.25],
    [6, 1, 0.25],
  ]);
  expect(board).toMatchObject({ restantes: 1, ganarian: 5, conVotos: true });
  // The first row is at 80 + 344 = 424, the line for the others at 424 + 6 × 100 + 16 = 1040, and
  // the foot at 1350 - 64 - 128 = 1158.
  expect(shareImageLayout('post', board)).toEqual({
    encabezado: 80,
    rotulo: 172,
    titular: 216,
    subtitulo: 298,
    nota: 358,
    filas: 424,
    restantes: 1040,
    pie: 1158,
  });
  // Uncounted votes are null, not 0, which is what turns `conVotos` off.
  const story = buildShareBoard(songs(...Array.from({ length: 10 }, () => null)), 'historia');
  expect(story).toMatchObject({ restantes: 1, ganarian: 0, conVotos: false });
  expect(shareImageLayout('historia', story)).toMatchObject({ filas: 544, restantes: 1424, pie: 1492 });
  expect(shareImageLayout('historia', { ...story, restantes: 0 }).restantes).toBeNull();
});

// The day four days after the start decides the year: 28 December 2025 leads to 1 January 2026,
// hence week 1, and 27 December 2026 to the 31st, 364 days in, hence 53.
test.each([
  // Sundays at eight in the evening in Mexico City, which is Monday in UTC.
  ['2025-10-06T02:00:00Z', 41],
  ['2025-12-29T02:00:00Z', 1],
  ['2026-12-28 02:00:00Z', 53],
  ['?', null],
])('the round that starts at %s is of week %s', (startsAt, week) => {
  expect(roundWeekNumber(startsAt)).toBe(week);
});

test('a text is cut between characters to the longest that fits', () => {
  // Counts code points, so that a note emoji measures 1 although it takes two units of a string's
  // length.
  const measure = (text: string) => Array.from(text).length;
  expect(fitTextWithEllipsis('Alba', 4, measure)).toBe('Alba');
  expect(fitTextWithEllipsis('🎵🎵🎵🎵', 3, measure)).toBe('🎵🎵…');
  // "Mar " with the ellipsis would fit in 5, but the space before the ellipsis is dropped.
  expect(fitTextWithEllipsis('Mar azul', 5, measure)).toBe('Mar…');
  expect(fitTextWithEllipsis('Alba', 0, measure)).toBe('…');
  // At 14.2 per unit of size, 64 takes 908.8 of 936, 52 takes 738.4 of 750 and 48 takes 681.6 of
  // 700.
  expect([936, 750, 700].map((width) => fitHeadlineSize(width, (size) => size * 14.2))).toEqual([64, 52, 48]);
});

test('the picture takes the accent, and its own colours when the accent can not be read', () => {
  const shades: BrandShades = {
    100: '#eef',
    300: '#AABBCC',
    400: '#99a',
    500: '#556',
    600: '#334',
    700: '#223',
    950: '#001',
  };
  expect(shareImagePalette(shades, 'claro')).toMatchObject({
    fondo: '#F4F5F9',
    tinte: 'rgba(238, 238, 255, 0.45)',
    resalte: '#334',
    acento: ['#223', '#334', '#556'],
    brillo: 'rgba(170, 187, 204, 0.35)',
  });
  expect(shareImagePalette(shades, 'oscuro')).toMatchObject({ resalte: '#99a', tinte: 'rgba(0, 0, 17, 0.45)' });
  // A single unreadable shade discards the whole accent, even for `resalte`, which on dark comes
  // from 400 and not from 700.
  for (const unreadable of [null, { ...shades, 700: 'rgb(1 2 3)' }])
    expect(shareImagePalette(unreadable, 'oscuro')).toMatchObject({ tinte: null, resalte: '#8E84FF' });
});
