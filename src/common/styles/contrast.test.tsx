import { afterAll, expect, test } from 'vitest';
import { ACCENT_THEMES } from '../theme/accents';

const root = document.documentElement;
const probe = document.body.appendChild(document.createElement('i'));
const pixel = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;

afterAll(() => {
  probe.remove();
  root.className = '';
  delete root.dataset.theme;
});

/** What the eye gets of colours laid one over the other. */
function seen(...layers: string[]): number[] {
  for (const layer of layers) {
    probe.style.color = '';
    probe.style.color = `var(--${layer})`;
    pixel.fillStyle = getComputedStyle(probe).color;
    pixel.fillRect(0, 0, 1, 1);
  }
  return [...pixel.getImageData(0, 0, 1, 1).data].slice(0, 3);
}

function luminance(color: number[]): number {
  const [red, green, blue] = color.map((value) => {
    const part = value / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function contrast(text: string, ...ground: string[]): number {
  const [dark, light] = [luminance(seen(...ground)), luminance(seen(...ground, text))].sort((a, b) => a - b);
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

test.each(
  ACCENT_THEMES.flatMap(({ id }) => [
    [id, 'light'],
    [id, 'dark'],
  ]),
)('every text can be read in %s, %s', (accent, mode) => {
  root.dataset.theme = accent;
  root.className = mode!;
  const weak = PAIRS.map((pair) => [pair.join(' on '), contrast(...pair)] as const).filter(([, ratio]) => ratio < 4.5);
  expect(weak).toEqual([]);
});
