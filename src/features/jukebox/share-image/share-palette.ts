/** The colours of the picture: light or dark as the desk is, and in its accent. */

export type ShareImageTheme = 'claro' | 'oscuro';

export interface ShareImagePalette {
  fondo: string;
  /** Over the background. */
  tinte: string | null;
  superficie: string;
  borde: string;
  texto: string;
  secundario: string;
  tenue: string;
  resalte: string;
  corazon: string;
  acento: readonly [string, string, string];
  brillo: string;
  brillo2: string;
}

const PALETTES: Record<ShareImageTheme, ShareImagePalette> = {
  oscuro: {
    fondo: '#08090D',
    tinte: null,
    superficie: '#14161F',
    borde: 'rgba(255, 255, 255, 0.09)',
    texto: '#F5F7FB',
    secundario: '#ADB4C2',
    tenue: '#6B7280',
    resalte: '#8E84FF',
    corazon: '#FF4D7E',
    acento: ['#2A6FFC', '#5E4DFA', '#A138FD'],
    brillo: 'rgba(94, 77, 250, 0.32)',
    brillo2: 'rgba(161, 56, 253, 0.16)',
  },
  claro: {
    fondo: '#F4F5F9',
    tinte: null,
    superficie: '#FFFFFF',
    borde: 'rgba(15, 23, 42, 0.09)',
    texto: '#1A1D26',
    secundario: '#545C6B',
    tenue: '#9AA1AE',
    resalte: '#5238E8',
    corazon: '#E11D48',
    acento: ['#2F6FE0', '#5238E8', '#8A4FEC'],
    brillo: 'rgba(110, 93, 251, 0.18)',
    brillo2: 'rgba(138, 79, 236, 0.1)',
  },
};

/** One colour from nearly white (100) to nearly black (950). */
export type BrandShades = Record<100 | 300 | 400 | 500 | 600 | 700 | 950, string>;

type Rgb = readonly [number, number, number];

const WHITE: Rgb = [255, 255, 255];
const BLACK: Rgb = [0, 0, 0];

/** Null for anything but #rgb and #rrggbb. */
function rgbOf(text: string): Rgb | null {
  const digits = /^#([\da-f]{3}|[\da-f]{6})$/i.exec(text.trim())?.[1];
  if (!digits) return null;
  const channels = digits.length === 3 ? Array.from(digits, (digit) => digit + digit) : digits.match(/../g)!;
  return channels.map((channel) => parseInt(channel, 16)) as unknown as Rgb;
}

const mix = (color: Rgb, other: Rgb, share: number) =>
  `#${color
    .map((channel, index) => Math.round(channel + (other[index]! - channel) * share))
    .map((channel) => channel.toString(16).padStart(2, '0'))
    .join('')}`;

/**
 * The accent that the window wears, in light or dark as it is now; null when its colours can't be read. What carries text
 * is the accent's own tone for text: 400 on dark, 600 on light.
 */
export function readBrandShades(theme: ShareImageTheme, page = document.documentElement): BrandShades | null {
  const styles = getComputedStyle(page);
  const [bright, strong, tone] = ['--accent-bright', '--accent-strong', '--accent-tone'].map((name) =>
    rgbOf(styles.getPropertyValue(name)),
  );
  if (!bright || !strong || !tone) return null;
  const isDark = theme === 'oscuro';
  return {
    100: mix(bright, WHITE, 0.85),
    300: mix(bright, WHITE, 0.45),
    400: isDark ? mix(tone, WHITE, 0) : mix(bright, WHITE, 0.22),
    500: mix(bright, WHITE, 0),
    600: isDark ? mix(strong, WHITE, 0) : mix(tone, WHITE, 0),
    700: mix(isDark ? strong : tone, BLACK, 0.18),
    950: mix(strong, BLACK, 0.72),
  };
}

/** Without readable shades, the colours of the jukebox itself. */
export function shareImagePalette(shades: BrandShades | null, theme: ShareImageTheme): ShareImagePalette {
  const fixed = PALETTES[theme];
  const colors = new Map(Object.entries(shades ?? {}).map(([shade, color]) => [Number(shade), rgbOf(color)]));
  if (!shades || ![...colors.values()].every(Boolean)) return fixed;
  const at = (shade: keyof BrandShades, alpha: number) => `rgba(${colors.get(shade)!.join(', ')}, ${alpha})`;
  return theme === 'claro'
    ? {
        ...fixed,
        tinte: at(100, 0.45),
        resalte: shades[600],
        acento: [shades[700], shades[600], shades[500]],
        brillo: at(300, 0.35),
        brillo2: at(400, 0.14),
      }
    : {
        ...fixed,
        tinte: at(950, 0.45),
        resalte: shades[400],
        acento: [shades[500], shades[400], shades[300]],
        brillo: at(500, 0.3),
        brillo2: at(700, 0.18),
      };
}
