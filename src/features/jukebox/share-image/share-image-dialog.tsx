/** A picture of how the week's vote stands, to invite members from the gym's own channels. */
import { Download } from 'lucide-react';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { todayInZone } from '@/common/days/calendar-days';
import { downloadFile } from '@/common/files/download-file';
import { useGymIdentity } from '@/common/gym-identity';
import { useAuthStore } from '@/common/session/session';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { RadioGroup, RadioItem } from '@/common/ui/fields/radio-group';
import {
  Dialog,
  DialogCancel,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/common/ui/overlays/dialog';
import { useGymBranding } from '@/features/settings/ticket-branding/public/use-branding';
import type { JukeboxRequest, JukeboxRound } from '../client/jukebox-records';
import { copyToClipboard } from '../songs/jukebox-notices';
import { votingClosesText } from '../songs/jukebox-texts';
import { drawShareImage, SHARE_IMAGE_WEIGHTS, shareImageFont } from './draw-share-image';
import { buildShareBoard, roundWeekNumber, SHARE_IMAGE_FORMATS, type ShareImageFormatKey } from './share-board';
import { readBrandShades, shareImagePalette } from './share-palette';
import { useShareLogo } from './use-share-logo';

/**
 * Opens the jukebox in the member app, whose address is a setting of the installation that the main process writes into
 * the page. Null without it.
 */
function jukeboxMemberLink(): string | null {
  // The optional chaining leaves this undefined when the page has no such tag. A relative path
  // can't be parsed without a base, so the result is then null and the dialog leaves out the link
  // field.
  const memberApp = document.querySelector<HTMLMetaElement>('meta[name="nubo-member-app"]')?.content;
  // `URL.parse` gives null for a base it can't read, where `new URL` would throw during render.
  // The path starts with a slash, so it replaces whatever path the base carries.
  return URL.parse('/gym/jukebox', memberApp)?.href ?? null;
}

/**
 * `Object.keys` is typed as plain strings, hence the cast. The order of declaration is the order
 * of the radio buttons: post, then historia.
 */
const FORMATS = Object.keys(SHARE_IMAGE_FORMATS) as ShareImageFormatKey[];

/** As the desk looks when the dialog opens. */
function currentPalette() {
  // Read from the root element's class at the moment of the call; nothing here watches for a later
  // change of theme.
  const theme = document.documentElement.classList.contains('dark') ? 'oscuro' : 'claro';
  // The theme is needed twice: to choose which accent tones to read, and to choose the fixed
  // colours that remain or stand in when the shades are null.
  return shareImagePalette(readBrandShades(theme), theme);
}

/** True once the display font is there in all its weights, or can't be had. */
function useFontsSettled(): boolean {
  // While this is false the drawing effect does nothing and the download button is disabled, so a
  // blank canvas can't be saved.
  const [isSettled, setSettled] = useState(false);
  useEffect(() => {
    // Text drawn on a canvas before its font has loaded comes out in a fallback font and stays so,
    // because a canvas doesn't repaint itself. Each weight is therefore requested before the first
    // drawing.
    const loading = SHARE_IMAGE_WEIGHTS.map((weight) => document.fonts.load(shareImageFont(weight, 30)));
    // `allSettled` also resolves when a weight fails to load; with `Promise.all` one failure would
    // leave the picture undrawn for good.
    void Promise.allSettled(loading).then(() => setSettled(true));
  }, []);
  return isSettled;
}

/**
 * Resolves to null for both ways of failing, so the caller has a single case to handle.
 */
const pngOf = (canvas: HTMLCanvasElement) =>
  new Promise<Blob | null>((resolve) => {
    // The callback gets null when the picture can't be encoded. A canvas holding another origin's
    // picture makes `toBlob` throw instead; inside the promise that becomes a rejection, which the
    // catch turns into null.
    canvas.toBlob(resolve, 'image/png');
  }).catch(() => null);

interface ShareImageProps {
  /** The songs of the open round. */
  aprobadas: readonly JukeboxRequest[];
  /**
   * With null the picture is still drawn, with null for the week and for the closing text.
   */
  ronda: Pick<JukeboxRound, 'startsAt' | 'closesAt'> | null;
}

interface ShareImageDialogProps extends ShareImageProps {
  open: boolean;
  onClose: () => void;
}

/**
 * The parent owns `open`: a request to close is passed on as `onClose`, and the dialog stays until
 * the parent changes the prop. A request to open is ignored.
 */
export const ShareImageDialog = ({ open, onClose, ...round }: ShareImageDialogProps) => (
  <Dialog open={open} onOpenChange={(next) => next || onClose()}>
    <DialogContent size="wide">
      <ShareImage {...round} />
    </DialogContent>
  </Dialog>
);

/**
 * One canvas serves as preview and as source of the file, so what is downloaded is what is shown.
 * State and props become a board, the effect paints it, and `download` encodes the painted pixels.
 */
function ShareImage({ aprobadas, ronda }: ShareImageProps) {
  const [formato, setFormato] = useState<ShareImageFormatKey>('post');
  // The function itself is passed, not its result, so React calls it on mount and later renders
  // keep the same object. Calling it in each render would give the effect a new palette and
  // repaint every time.
  const [paleta] = useState(currentPalette);
  const zone = useGymTimeZone();
  const { gymName } = useGymIdentity();
  const gymId = useAuthStore(({ currentGymContext }) => currentGymContext?.gymId);
  // Null until the branding and then the picture have arrived. The canvas is first painted without
  // a logo and again once there is one.
  const logo = useShareLogo(useGymBranding(gymId).data?.logoR2Key);
  const memberLink = jukeboxMemberLink();
  const canDraw = useFontsSettled();
  const canvas = useRef<HTMLCanvasElement>(null);
  // Memoized because the effect compares the board by identity. The format counts too, as it sets
  // how many rows fit: of 10 songs, post leaves 4 over and historia 1.
  const cartel = useMemo(() => buildShareBoard(aprobadas, formato), [aprobadas, formato]);
  // Null without a round, and also when its start can't be read. The week doesn't depend on the
  // gym's zone, while the closing text below does.
  const semana = ronda && roundWeekNumber(ronda.startsAt);
  const cierre = ronda && votingClosesText(ronda.closesAt, zone);
  // The canvas gets these as its real pixel size, and CSS shrinks just the preview: a post is
  // saved at 1080 by 1350 however small it looks.
  const { ancho, alto, nombre, detalle } = SHARE_IMAGE_FORMATS[formato];

  // Setting a canvas's width or height erases it. React applies the new size before effects run,
  // so a change of format is painted on the resized canvas; anything the drawing uses must be
  // listed below or the picture goes stale.
  useEffect(() => {
    const surface = canDraw && canvas.current?.getContext('2d');
    if (surface) drawShareImage(surface, { formato, cartel, paleta, gimnasio: gymName, logo, semana, cierre });
  }, [canDraw, formato, cartel, paleta, gymName, logo, semana, cierre]);

  async function download() {
    // Encoding is asynchronous, but `formato` in the file name is the one from the render whose
    // button was clicked.
    const picture = canvas.current && (await pngOf(canvas.current));
    if (picture) downloadFile(`rockola-${todayInZone(zone)}-${formato}.png`, picture);
    else toast.error('No pudimos crear la imagen. Vuelve a intentarlo.');
  }

  return (
    <>
      <DialogHeader>
        <DialogTitle>Imagen para Instagram</DialogTitle>
        <DialogDescription>
          Así va la votación de esta semana, para invitar a tus socios a votar. Sale clara u oscura como tu Desk, con el
          color de tu tema, y no dice quién propuso cada canción.
        </DialogDescription>
      </DialogHeader>
      <div className="grid gap-6 sm:grid-cols-[auto_1fr]">
        <div className="flex h-[min(26rem,60dvh)] w-64 items-center justify-center rounded-card bg-recessed p-3">
          <canvas
            ref={canvas}
            role="img"
            aria-label={`Vista previa de la imagen (${nombre})`}
            width={ancho}
            height={alto}
            className="max-h-full max-w-full rounded-control shadow-float"
          />
        </div>
        <div className="flex min-w-0 flex-col gap-4">
          <div className="flex flex-col gap-2">
            <p id="formato-de-la-imagen" className="text-sm font-medium">
              Formato
            </p>
            <RadioGroup
              aria-labelledby="formato-de-la-imagen"
              value={formato}
              onValueChange={(next) => setFormato(next as ShareImageFormatKey)}
            >
              {FORMATS.map((key) => (
                <RadioItem key={key} value={key}>
                  {SHARE_IMAGE_FORMATS[key].nombre}
                </RadioItem>
              ))}
            </RadioGroup>
            <p className="min-h-8 text-sm text-secondary">{detalle}</p>
          </div>
          {memberLink && (
            <Field
              label="Enlace para la historia"
              hint="En la historia, agrega el sticker «Enlace» y pega este link. Al tocarlo, el socio abre la Rockola en Nubo."
            >
              <div className="flex gap-2">
                <Input
                  readOnly
                  aria-label="Enlace a la Rockola en Nubo"
                  value={memberLink}
                  onFocus={({ target }) => target.select()}
                />
                <Button
                  variant="neutral"
                  className="h-10"
                  onClick={() => void copyToClipboard(memberLink, 'El enlace')}
                >
                  Copiar
                </Button>
              </div>
            </Field>
          )}
        </div>
      </div>
      <DialogFooter>
        <DialogCancel>Cerrar</DialogCancel>
        <Button icon={<Download aria-hidden />} disabled={!canDraw} onClick={() => void download()}>
          Descargar PNG
        </Button>
      </DialogFooter>
    </>
  );
}
