/** Draws the picture of a round, to be posted where members see it. */
import { JUKEBOX_TOP_SIZE, songAvatar } from '../songs/song-identity';
import {
  FOOTER_HEIGHT,
  LOGO_SIZE,
  SHARE_IMAGE_FORMATS,
  type ShareBoard,
  type ShareImageFormatKey,
  shareImageLayout,
  type ShareRow,
} from './share-board';
import type { ShareImagePalette } from './share-palette';

/**
 * The size travels with the image because the kinds of canvas image source do not share one way to
 * tell it. Both sides must be above zero, since the scale is found by dividing by them.
 */
export interface ShareLogo {
  imagen: CanvasImageSource;
  ancho: number;
  alto: number;
}

export interface ShareImageInput {
  formato: ShareImageFormatKey;
  cartel: ShareBoard;
  paleta: ShareImagePalette;
  /** The gym's name. */
  gimnasio: string | null;
  /**
   * Without a logo the gym's name moves to the left margin.
   */
  logo: ShareLogo | null;
  /** The week's number. */
  semana: number | null;
  /** Until when members vote. */
  cierre: string | null;
}

type Surface = CanvasRenderingContext2D;

const FONT = "'Sora Variable', Sora, sans-serif";
/**
 * Kept as a literal tuple, so the type checker turns down a weight that is not listed here.
 */
export const SHARE_IMAGE_WEIGHTS = [500, 600, 700, 800] as const;
/**
 * Builds a CSS font value: weight 700 and size 26 give "700 26px" followed by the families. A
 * canvas does not redraw when a font arrives late, so the font has to be loaded before drawing.
 */
export const shareImageFont = (weight: (typeof SHARE_IMAGE_WEIGHTS)[number], size: number): string =>
  `${weight} ${size}px ${FONT}`;

/**
 * Left free on both sides: a picture 1080 wide has 936 left for its content.
 */
const MARGIN = 72;

type Measure = (text: string) => number;

/** Cuts between characters, never inside one. */
export function fitTextWithEllipsis(text: string, width: number, measure: Measure): string {
  if (measure(text) <= width) return text;
  // Splits by code point, so an emoji stored as two units is kept or dropped as a whole.
  const characters = Array.from(text);
  // Blanks before the cut are dropped, so "Luz de " becomes "Luz de…" without a gap.
  const cut = (length: number) => `${characters.slice(0, length).join('').trimEnd()}…`;
  // Binary search in which fits is taken to fit and tooLong is known not to. With 10 characters of
  // which 6 fit, it tries 5, 7 and 6, then stops at 6. Length 0 is never measured, so a very
  // narrow width gives the ellipsis alone.
  let fits = 0;
  let tooLong = characters.length;
  while (tooLong - fits > 1) {
    const middle = (fits + tooLong) >> 1;
    if (measure(cut(middle)) <= width) fits = middle;
    else tooLong = middle;
  }
  return cut(fits);
}

/**
 * Must run from large to small, because the first size that fits is taken.
 */
const HEADLINE_SIZES = [66, 64, 62, 60, 58, 56, 54, 52, 50];

/**
 * With 936 available and widths of 1000, 970, 939 and 909 at the first four sizes, the answer is
 * 60. When none fits, 48 is used without measuring it.
 */
export const fitHeadlineSize = (width: number, widthAt: (size: number) => number): number =>
  HEADLINE_SIZES.find((size) => widthAt(size) <= width) ?? 48;

interface TextOptions {
  weight: (typeof SHARE_IMAGE_WEIGHTS)[number];
  size: number;
  color: string | CanvasGradient;
  align?: CanvasTextAlign;
  baseline?: CanvasTextBaseline;
  spacing?: number;
  /** Cut to this. */
  width?: number;
}

/** Gives the width of what was written. */
function write(surface: Surface, text: string, x: number, y: number, options: TextOptions): number {
  // The canvas keeps its settings between calls, so each one is set here, with defaults for those
  // not given. Otherwise the spacing or alignment of an earlier text would carry over.
  const { weight, size, color, align = 'left', baseline = 'top', spacing = 0, width } = options;
  surface.font = shareImageFont(weight, size);
  surface.letterSpacing = `${spacing}px`;
  surface.textAlign = align;
  surface.textBaseline = baseline;
  surface.fillStyle = color;
  // Measures with the font and spacing set just above, so it must come after them.
  const measure = (one: string) => surface.measureText(one).width;
  const shown = width === undefined ? text : fitTextWithEllipsis(text, width, measure);
  surface.fillText(shown, x, y);
  // The width is that of the text after cutting. drawRow uses it to place the heart beside the
  // vote count.
  return measure(shown);
}

/**
 * Only lays the path. The caller fills it, strokes it or does both.
 */
function box(surface: Surface, x: number, y: number, width: number, height: number, radius: number) {
  surface.beginPath();
  surface.roundRect(x, y, width, height, radius);
}

/**
 * Spreads the colours evenly: three of them sit at 0, 0.5 and 1. It needs at least two, since one
 * would divide zero by zero. Gradient positions belong to the canvas and not to the shape, hence
 * the x.
 */
function gradientAcross(surface: Surface, x: number, width: number, colors: readonly string[]) {
  const gradient = surface.createLinearGradient(x, 0, x + width, 0);
  colors.forEach((color, index) => gradient.addColorStop(index / (colors.length - 1), color));
  return gradient;
}

/**
 * Swaps the last number for 0, turning "rgba(10, 20, 30, 0.5)" into "rgba(10, 20, 30, 0)". The
 * colour must therefore end in its alpha. Fading to the same colour avoids the grey rim that
 * fading to transparent black would give.
 */
const transparent = (color: string) => color.replace(/[\d.]+\)$/, '0)');

/**
 * Takes the top of each block from shareImageLayout and paints from back to front. The background
 * covers the whole surface, so it has to come before anything else.
 */
export function drawShareImage(surface: Surface, input: ShareImageInput): void {
  const { formato, cartel, paleta, semana, cierre } = input;
  const { ancho, alto, fila } = SHARE_IMAGE_FORMATS[formato];
  const at = shareImageLayout(formato, cartel);
  const width = ancho - 2 * MARGIN;

  surface.clearRect(0, 0, ancho, alto);
  drawBackground(surface, ancho, alto, paleta);
  drawHeader(surface, at.encabezado, input, width);

  const label = semana === null ? 'ASÍ VA LA VOTACIÓN' : `SEMANA ${semana}`;
  write(surface, `LA ROCKOLA · ${label}`, MARGIN, at.rotulo, {
    weight: 700,
    size: 24,
    color: paleta.resalte,
    spacing: 4,
  });

  const headline = '¿Cuál suena en el gym?';
  // The label above was written with a spacing of 4, which would make the headline measure wider
  // than it is later drawn.
  surface.letterSpacing = '0px';
  const size = fitHeadlineSize(width, (tried) => {
    surface.font = shareImageFont(800, tried);
    return surface.measureText(headline).width;
  });
  write(surface, headline, MARGIN, at.titular, { weight: 800, size, color: paleta.texto });

  const subtitle = 'Vota por tus favoritas';
  // The font must be set before measuring, so that the gradient is exactly as wide as the words
  // and its last colour falls on the last letter.
  surface.font = shareImageFont(700, 40);
  const color = gradientAcross(surface, MARGIN, surface.measureText(subtitle).width, paleta.acento);
  write(surface, subtitle, MARGIN, at.subtitulo, { weight: 700, size: 40, color });

  write(surface, `Las ${JUKEBOX_TOP_SIZE} más votadas pueden entrar a la lista oficial.`, MARGIN, at.nota, {
    weight: 500,
    size: 26,
    color: paleta.secundario,
    width,
  });

  // Rows are stacked at a fixed height: with the first at 500 and a height of 100, the third
  // starts at 700.
  cartel.filas.forEach((row, index) => drawRow(surface, row, at.filas + index * fila, input));
  // The line needs songs on both sides of it, so it is left out when none or all of the shown rows
  // would win. With 5 winners in 8 rows it lies where the sixth begins. It comes after the rows to
  // lie on top of them.
  if (cartel.ganarian > 0 && cartel.ganarian < cartel.filas.length)
    drawCutLine(surface, at.filas + cartel.ganarian * fila, ancho, paleta);
  if (at.restantes !== null) {
    const more = cartel.restantes === 1 ? 'canción más' : 'canciones más';
    write(surface, `+${cartel.restantes} ${more} en la app`, ancho / 2, at.restantes, {
      weight: 600,
      size: 26,
      color: paleta.secundario,
      align: 'center',
    });
  }
  drawFooter(surface, at.pie, width, formato, cierre, paleta);
}

function drawBackground(surface: Surface, width: number, height: number, paleta: ShareImagePalette) {
  const fill = (color: string | CanvasGradient) => {
    surface.fillStyle = color;
    surface.fillRect(0, 0, width, height);
  };
  // Each glow is filled over the whole picture. Beyond its radius the gradient stays at its last,
  // fully transparent colour, so no edge shows.
  const glow = (x: number, y: number, radius: number, color: string) => {
    const gradient = surface.createRadialGradient(x, y, 0, x, y, radius);
    gradient.addColorStop(0, color);
    gradient.addColorStop(1, transparent(color));
    fill(gradient);
  };
  fill(paleta.fondo);
  if (paleta.tinte) fill(paleta.tinte);
  glow(0.92 * width, 0, 0.95 * width, paleta.brillo);
  glow(0, height, 0.9 * width, paleta.brillo2);
}

/** The longer side of a logo, inside its white square. */
const LOGO_INSIDE = 46;

function drawHeader(surface: Surface, top: number, { logo, gimnasio, paleta }: ShareImageInput, width: number) {
  if (logo) {
    box(surface, MARGIN, top, LOGO_SIZE, LOGO_SIZE, 14);
    surface.fillStyle = '#FFFFFF';
    surface.fill();
    surface.strokeStyle = paleta.borde;
    surface.lineWidth = 2;
    surface.stroke();
    // The smaller scale keeps the proportions: a logo of 200 by 100 is scaled by 0.23 to 46 by 23.
    // Small logos are enlarged the same way, and the leftover space is split evenly to centre
    // them.
    const scale = Math.min(LOGO_INSIDE / logo.ancho, LOGO_INSIDE / logo.alto);
    const [w, h] = [logo.ancho * scale, logo.alto * scale];
    surface.drawImage(logo.imagen, MARGIN + (LOGO_SIZE - w) / 2, top + (LOGO_SIZE - h) / 2, w, h);
  }
  if (!gimnasio) return;
  // The same amount moves the name to the right and is taken from its width, so a long name is
  // still cut at the right margin.
  const left = logo ? LOGO_SIZE + 18 : 0;
  write(surface, gimnasio, MARGIN + left, top + LOGO_SIZE / 2, {
    weight: 600,
    size: 30,
    color: paleta.texto,
    baseline: 'middle',
    width: width - left,
  });
}

const HEART_SIZE = 26;

/** A filled heart around the point. */
function drawHeart(surface: Surface, x: number, y: number, color: string) {
  const half = HEART_SIZE / 2;
  // The heart is 13 to each side of its centre, so the notch lies 6.5 above the centre and the tip
  // 11.05 below it.
  const [notch, point] = [y - half * 0.5, y + half * 0.85];
  surface.beginPath();
  surface.moveTo(x, point);
  // Each half starts at the tip, swings out to its side and ends in the notch. The line back to
  // the tip lets the second half start from the same point, as its mirror image.
  for (const side of [-half, half]) {
    surface.bezierCurveTo(x + side * 0.35, y + half * 0.5, x + side, y + half * 0.2, x + side, y - half * 0.3);
    surface.bezierCurveTo(x + side, y - half * 1.05, x + side * 0.25, y - half * 1.1, x, notch);
    surface.lineTo(x, point);
  }
  surface.fillStyle = color;
  surface.fill();
}

function drawRow(surface: Surface, row: ShareRow, top: number, { formato, cartel, paleta }: ShareImageInput) {
  const { ancho, fila: height } = SHARE_IMAGE_FORMATS[formato];
  const right = ancho - MARGIN;
  const middle = top + height / 2;
  // Places count from 1, so with 5 winners the places 1 to 5 are marked.
  const isWinner = row.lugar <= cartel.ganarian;
  // The separator belongs to the top of a row, so the first row has none.
  if (row.lugar > 1) {
    surface.fillStyle = paleta.borde;
    surface.fillRect(MARGIN, top, right - MARGIN, 2);
  }
  write(surface, String(row.lugar), MARGIN + 20, middle, {
    weight: 800,
    size: 34,
    color: isWinner ? paleta.resalte : paleta.tenue,
    align: 'center',
    baseline: 'middle',
  });

  // Leaves 14 above and below the avatar, so a row 100 high gets one of 72.
  const side = height - 28;
  const avatarLeft = MARGIN + 52;
  const avatarTop = middle - side / 2;
  const { from, to, initial } = songAvatar(row.titulo);
  const gradient = surface.createLinearGradient(avatarLeft, avatarTop, avatarLeft + side, avatarTop + side);
  gradient.addColorStop(0, from);
  gradient.addColorStop(1, to);
  box(surface, avatarLeft, avatarTop, side, side, 16);
  surface.fillStyle = gradient;
  surface.fill();
  write(surface, initial, avatarLeft + side / 2, middle, {
    weight: 700,
    size: Math.round(0.45 * side),
    color: '#FFFFFF',
    align: 'center',
    baseline: 'middle',
  });

  // Room kept free at the right: 64 for the heart and its gaps, plus the width of the count. The
  // heart's centre is 24 from the count and its half is 13, which leaves 27 between heart and
  // title.
  let kept = cartel.conVotos ? 64 : 0;
  if (row.votos !== null) {
    const countWidth = write(surface, String(row.votos), right, middle, {
      weight: 700,
      size: 32,
      color: paleta.texto,
      align: 'right',
      baseline: 'middle',
    });
    // A song with 0 votes still shows its count, but with a faint heart. Only null leaves both
    // out.
    drawHeart(surface, right - countWidth - 24, middle, row.votos > 0 ? paleta.corazon : paleta.tenue);
    kept += countWidth;
  }

  const left = avatarLeft + side + 22;
  const width = right - kept - left;
  // Without votes there is no bar under the texts, so both lines sit lower to stay balanced in the
  // row.
  const [titleTop, artistTop] = cartel.conVotos ? [14, 50] : [20, 58];
  write(surface, row.titulo, left, top + titleTop, { weight: 700, size: 31, color: paleta.texto, width });
  write(surface, row.artista, left, top + artistTop, { weight: 500, size: 24, color: paleta.secundario, width });
  if (!cartel.conVotos) return;

  // The bar ends level with the bottom of the avatar.
  const barTop = avatarTop + side - 6;
  box(surface, left, barTop, width, 6, 3);
  surface.fillStyle = paleta.borde;
  surface.fill();
  if (row.proporcion <= 0) return;
  // Never narrower than the bar is high, so that a tiny share still shows as a round dot: 400
  // times 0.005 would be 2 and becomes 6.
  const filled = Math.max(6, width * row.proporcion);
  box(surface, left, barTop, filled, 6, 3);
  surface.fillStyle = isWinner ? gradientAcross(surface, left, filled, paleta.acento) : paleta.tenue;
  surface.fill();
}

/** Above the first song that would not win. */
function drawCutLine(surface: Surface, top: number, imageWidth: number, paleta: ShareImagePalette) {
  const right = imageWidth - MARGIN;
  // The dashes and the transparency are undone before the label is drawn; otherwise its border
  // would be dashed and the whole label see-through.
  surface.save();
  surface.globalAlpha = 0.7;
  surface.strokeStyle = paleta.resalte;
  surface.lineWidth = 2;
  surface.setLineDash([10, 8]);
  surface.beginPath();
  surface.moveTo(MARGIN, top);
  surface.lineTo(right, top);
  surface.stroke();
  surface.restore();

  const text = 'HASTA AQUÍ, EL TOP DE HOY';
  // Font and spacing must match those of the write call below, or the box would not fit its text.
  // The extra 24 leaves 12 on each side.
  surface.font = shareImageFont(700, 15);
  surface.letterSpacing = '2px';
  const width = surface.measureText(text).width + 24;
  // The box is 26 high and centred on the line. Filling it with the background colour hides the
  // dashes behind the text.
  box(surface, right - width, top - 13, width, 26, 13);
  surface.fillStyle = paleta.fondo;
  surface.fill();
  surface.strokeStyle = paleta.resalte;
  surface.lineWidth = 2;
  surface.stroke();
  write(surface, text, right - width / 2, top, {
    weight: 700,
    size: 15,
    color: paleta.resalte,
    align: 'center',
    baseline: 'middle',
    spacing: 2,
  });
}

/**
 * Being a Record over the format keys, it does not compile until a new format has its text.
 */
const WHERE_TO_VOTE: Record<ShareImageFormatKey, string> = {
  post: 'Abre Nubo › Gimnasio › Rockola',
  historia: 'Toca el enlace y vota en Nubo',
};

function drawFooter(
  surface: Surface,
  top: number,
  width: number,
  formato: ShareImageFormatKey,
  cierre: string | null,
  paleta: ShareImagePalette,
) {
  box(surface, MARGIN, top, width, FOOTER_HEIGHT, 28);
  surface.fillStyle = paleta.superficie;
  surface.fill();
  surface.strokeStyle = paleta.borde;
  surface.lineWidth = 2;
  surface.stroke();
  // Takes off twice the indent of 36 used below, so long texts are cut as far from the right edge
  // as they start from the left.
  const inside = { width: width - MARGIN };
  // Without a closing text a general invitation is written, so the first line of the footer is not
  // left blank.
  write(surface, cierre || 'Vota en la app de Nubo', MARGIN + 36, top + 28, {
    weight: 700,
    size: 30,
    color: paleta.texto,
    ...inside,
  });
  write(surface, WHERE_TO_VOTE[formato], MARGIN + 36, top + 74, {
    weight: 600,
    size: 26,
    color: paleta.resalte,
    ...inside,
  });
}
