/** Takes a member's photo with the computer's camera, or from a file. */
import { Camera, RotateCcw, Upload } from 'lucide-react';
import { type ChangeEvent, Fragment, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { Button } from '@/common/ui/controls/button';
import { ErrorLine } from '@/common/ui/fields/error-line';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import { useDialogEdits } from '@/common/ui/forms/user-changes';
import { DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '@/common/ui/overlays/dialog';
import { CAMARA_APAGADA, CamaraDelSocio } from '../member-camera';
import { forgetCamera, rememberCamera, rememberedCamera } from '../remembered-camera';
import { fotoCuadradaJpeg, fotoDeArchivo } from '../square-photo';
import { HeldPicture } from './held-picture';

interface CapturaDeFotoDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Receives a small square JPEG. */
  onFoto: (photo: Blob) => void;
}

export const CapturaDeFotoDialog = ({ open, onOpenChange, onFoto }: CapturaDeFotoDialogProps) => (
  <GuardedDialog open={open} onOpenChange={onOpenChange} what="los cambios de la foto">
    <DialogContent size="narrow">
      <DialogHeader>
        <DialogTitle>Foto del socio</DialogTitle>
        <DialogDescription>Centra la cara en el recuadro. También puedes subir una imagen.</DialogDescription>
      </DialogHeader>
      {/* Mounted with the dialog: the camera runs only while it is open. */}
      <PhotoCapture
        onUse={(photo) => {
          // The photo is handed over before closing, since closing unmounts the capture and the
          // photo it holds.
          onFoto(photo);
          onOpenChange(false);
        }}
      />
    </DialogContent>
  </GuardedDialog>
);

/**
 * Ties one `CamaraDelSocio` to the component: each state it publishes becomes React state, and the
 * effects open and close it.
 */
function useCamera() {
  const [state, setState] = useState(CAMARA_APAGADA);
  // Made in the initializer so that the same object lasts through all renders; a new one would
  // know nothing of the stream already open.
  const [camera] = useState(() => new CamaraDelSocio({ alCambiar: setState, olvidarRecordada: forgetCamera }));
  const [chosen, setChosen] = useState(rememberedCamera);
  const [cameras, setCameras] = useState<MediaDeviceInfo[]>([]);
  const { fase } = state;

  // A newly chosen camera runs the cleanup first, so the old stream is stopped before the next is
  // requested. Closing also makes `siSigue` drop a photo that is still being prepared.
  useEffect(() => {
    void camera.abrir(chosen);
    return () => camera.cerrar();
  }, [camera, chosen]);

  // Only who may use the camera is told the names of all.
  useEffect(() => {
    // Waits until the request has been answered either way. After an error the list still helps,
    // as another camera can be chosen from it.
    if (fase !== 'viva' && fase !== 'error') return;
    navigator.mediaDevices
      ?.enumerateDevices()
      .then((found) => setCameras(found.filter(({ kind, deviceId }) => kind === 'videoinput' && deviceId)))
      .catch(() => {});
  }, [fase]);

  // The track knows which camera really runs. `chosen` may still name one that is gone, after the
  // fallback to another, and serves only while there is no stream.
  return {
    camera,
    state,
    cameras,
    inUse: state.stream?.getVideoTracks()[0]?.getSettings().deviceId ?? chosen,
    choose(deviceId: string) {
      rememberCamera(deviceId);
      setChosen(deviceId);
    },
  };
}

/**
 * Leads from the live picture to an accepted photo. The first loaded frame starts the settling
 * time, then `puedeTomar` enables "Tomar"; taking or choosing a file fills `photo`, which covers
 * the video and swaps the buttons. The camera goes on running underneath, so "Repetir" needs only
 * to clear `photo`.
 */
function PhotoCapture({ onUse }: { onUse: (photo: Blob) => void }) {
  const { camera, state, cameras, inUse, choose } = useCamera();
  const [photo, setPhoto] = useState<Blob | null>(null);
  // Makes a held photo count as an edit, so that the dialog asks before it is discarded.
  useDialogEdits({ photo });
  const [hasFailed, setHasFailed] = useState(false);
  const video = useRef<HTMLVideoElement>(null);
  const mainButton = useRef<HTMLButtonElement>(null);
  const fileInput = useRef<HTMLInputElement>(null);

  useEffect(() => {
    // `srcObject` takes the stream object itself and is set on the element; null lets go of a
    // stopped stream.
    if (video.current) video.current.srcObject = state.stream;
  }, [state.stream]);

  // Enter takes the photo, and Enter uses it. At once: a dialog whose focused button has gone soon takes the focus itself.
  useLayoutEffect(() => {
    // The ref is on "Tomar" or "Usar foto", whichever is shown. After "Repetir" `puedeTomar` is
    // still true, so the focus returns to "Tomar".
    if (state.puedeTomar || photo) mainButton.current?.focus();
  }, [state.puedeTomar, photo]);

  // Camera and file share this path. A null shows the error line and leaves an earlier photo in
  // place; if the dialog was closed meanwhile, nothing is set.
  const receive = (taken: Promise<Blob | null>) =>
    void camera.siSigue(taken, (ready) => {
      setHasFailed(!ready);
      if (ready) setPhoto(ready);
    });

  const take = () => {
    const { current } = video;
    // Uses the video's own size, not the size on screen, so the photo has the camera's resolution
    // and isn't mirrored by the CSS.
    if (current) receive(fotoCuadradaJpeg(current, current.videoWidth, current.videoHeight));
  };

  const pickFile = ({ target }: ChangeEvent<HTMLInputElement>) => {
    // Closing the file chooser without a choice leaves no file, and nothing changes.
    const file = target.files?.[0];
    if (file) receive(fotoDeArchivo(file));
    // The same file can then be chosen again.
    target.value = '';
  };

  return (
    <>
      <div className="relative mx-auto aspect-square w-72 max-w-full overflow-hidden rounded-card border border-line bg-recessed">
        <video
          ref={video}
          autoPlay
          muted
          playsInline
          onLoadedData={() => camera.primerCuadro()}
          // As in a mirror; the photo itself is as others see the face.
          className="size-full -scale-x-100 object-cover"
        />
        {state.fase !== 'viva' && !photo && (
          <p
            role="status"
            className="absolute inset-0 flex items-center justify-center p-6 text-center text-sm text-balance text-secondary"
          >
            {state.error ?? 'Abriendo la cámara…'}
          </p>
        )}
        {photo && <HeldPicture content={photo} alt="Foto tomada" className="absolute inset-0 size-full object-cover" />}
      </div>
      {hasFailed && <ErrorLine className="justify-center">No se pudo usar esa imagen</ErrorLine>}
      {cameras.length > 1 && (
        <SelectField aria-label="Cámara" placeholder="Elige la cámara" value={inUse ?? ''} onValueChange={choose}>
          {cameras.map(({ deviceId, label }, index) => (
            <SelectItem key={deviceId} value={deviceId}>
              {label || `Cámara ${index + 1}`}
            </SelectItem>
          ))}
        </SelectField>
      )}
      <input
        ref={fileInput}
        type="file"
        accept="image/jpeg,image/png,image/webp"
        aria-label="Imagen"
        hidden
        onChange={pickFile}
      />
      <DialogFooter>
        {photo ? (
          // Buttons of their own: the second click of a double click on "Tomar" would use a photo that nobody has seen.
          <Fragment key="taken">
            <Button variant="neutral" icon={<RotateCcw aria-hidden />} onClick={() => setPhoto(null)}>
              Repetir
            </Button>
            <Button ref={mainButton} onClick={() => onUse(photo)}>
              Usar foto
            </Button>
          </Fragment>
        ) : (
          <>
            <Button variant="neutral" icon={<Upload aria-hidden />} onClick={() => fileInput.current?.click()}>
              Subir archivo
            </Button>
            <Button ref={mainButton} icon={<Camera aria-hidden />} disabled={!state.puedeTomar} onClick={take}>
              Tomar
            </Button>
          </>
        )}
      </DialogFooter>
    </>
  );
}
