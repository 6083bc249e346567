/*
 * Checks that text stands out enough from what lies behind it, in both modes of each accent theme.
 * A theme is set on the root element, role names are resolved to computed colours through a probe
 * element, and a one-pixel canvas paints the layers over each other, so that translucent ones
 * count as they look. The first test takes fixed pairs of roles; the second renders badges and
 * reads their own colours. Both collect the ratios below 4.5, so one failure lists them together.
 */
import { Fragment } from 'react';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { HEADER_BADGE_COLORS } from '../page/page-header-parts';
import { USER_KIND_BADGES } from '../people/person-kinds';
import { ACCENT_THEMES } from '../theme/accents';
import { Badge, BADGE_COLORS } from '../ui/display/badge';
import { Status } from '../ui/display/status';

const root = document.documentElement;
const probe = document.createElement('i');
const pixel = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;

// The shared setup empties the body before each test, and computed styles need an element that is
// in the document.
beforeEach(() => document.body.append(probe));

afterAll(() => {
  root.className = '';
  delete root.dataset.theme;
});

function colorOf(role: string): string {
  probe.style.color = `var(--${role})`;
  return getComputedStyle(probe).color;
}

/** The colour that results from painting these one over the other. */
function blend(colors: string[]): number[] {
  // The pixel keeps what the last call painted, so the first colour has to be opaque; otherwise
  // the earlier result would show through.
  for (const color of colors) {
    pixel.fillStyle = color;
    pixel.fillRect(0, 0, 1, 1);
  }
  return [...pixel.getImageData(0, 0, 1, 1).data].slice(0, 3);
}

/**
 * Relative luminance as WCAG defines it: black gives 0 and white gives 1.
 */
function luminance(color: number[]): number {
  const [red, green, blue] = color.map((value) => {
    const part = value / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/**
 * Takes the text first, then its ground from the bottom layer up. The text is painted last, so a
 * translucent one mixes with its ground. Sorting puts the lighter on top of the fraction: black on
 * white gives 1.05 / 0.05 = 21 either way round.
 */
function contrast([text, ...ground]: string[]): number {
  const [dark, light] = [luminance(blend(ground)), luminance(blend([...ground, text!]))].sort((a, b) => a - b);
  return (light! + 0.05) / (dark! + 0.05);
}

const CARD = ['page', 'card-fill'];
const PAIRS: [text: string, ...ground: string[]][] = [
  ...['main', 'secondary', 'placeholder', 'accent-tone', 'success', 'warning', 'danger', 'info', 'help'].flatMap(
    (text): [string, ...string[]][] => [
      [text, 'page'],
      [text, ...CARD],
    ],
  ),
  ['secondary', ...CARD, 'recessed'],
  ['secondary', ...CARD, 'accent-soft'],
  ['accent-tone', ...CARD, 'accent-soft'],
  ['on-accent', 'accent-fill'],
  ['on-accent', 'accent-hover'],
  ['on-warning', 'warning-fill'],
];

const THEMES = ACCENT_THEMES.flatMap(({ id }) => ['light', 'dark'].map((mode) => [id, mode] as const));

function applyTheme(accent: string, mode: string) {
  root.dataset.theme = accent;
  root.className = mode;
}

test.each(THEMES)('every text can be read in %s, %s', (accent, mode) => {
  applyTheme(accent, mode);
  const ratios = PAIRS.map((pair) => [pair.join(' on '), contrast(pair.map(colorOf))] as const);
  // 4.5 is the WCAG AA minimum for text of normal size.
  expect(ratios.filter(([, ratio]) => ratio < 4.5)).toEqual([]);
});

/** The page, a card, a hovered row, a selected row, a recess, a dialog and a highlighted option. */
const SURFACES = [
  ['page'],
  CARD,
  [...CARD, 'hovered'],
  [...CARD, 'accent-soft'],
  [...CARD, 'recessed'],
  ['card'],
  ['page', 'float-fill', 'accent-soft'],
];

const Badges = () => (
  <>
    {BADGE_COLORS.map((color) => (
      <Fragment key={color}>
        <Badge color={color}>{color}</Badge>
        <Badge color={color} outline>
          {color} outline
        </Badge>
      </Fragment>
    ))}
    {(['ok', 'warning', 'danger', 'accent', 'off'] as const).map((tone) => (
      <Fragment key={tone}>
        <Status tone={tone}>{tone}</Status>
        <Status tone={tone} tinted>
          {tone} tinted
        </Status>
      </Fragment>
    ))}
    {Object.entries(HEADER_BADGE_COLORS).map(([name, className]) => (
      <Badge key={name} className={className}>
        {name}
      </Badge>
    ))}
    {Object.values(USER_KIND_BADGES).map(({ label, className }) => (
      <Badge key={label} className={className}>
        {label}
      </Badge>
    ))}
  </>
);

test.each(THEMES)('every badge can be read on every surface in %s, %s', async (accent, mode) => {
  applyTheme(accent, mode);
  const { container } = await render(<Badges />);
  // Fragments leave no element of their own, so the container's children are the badges
  // themselves.
  const ratios = [...container.children].flatMap((badge) => {
    const { color, backgroundColor } = getComputedStyle(badge);
    // The badge's background goes last, on top of the surface; where it is translucent, the same
    // badge gets another ratio on each surface.
    return SURFACES.map((surface) => ({
      badge: `${badge.textContent} on ${surface.join(' + ')}`,
      ratio: contrast([color, ...surface.map(colorOf), backgroundColor]),
    }));
  });
  expect(ratios.filter(({ ratio }) => ratio < 4.5)).toEqual([]);
});
