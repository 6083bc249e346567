/** The computer's camera while a photo is taken: opened, changed and closed at any moment, and never left running. */

export type EstadoDeCamara =
  | { fase: 'apagada' | 'abriendo'; stream: null; error: null; puedeTomar: false }
  | { fase: 'viva'; stream: MediaStream; error: null; puedeTomar: boolean }
  | { fase: 'error'; stream: null; error: string; puedeTomar: false };

const IDLE = { stream: null, error: null, puedeTomar: false } as const;
export const CAMARA_APAGADA: EstadoDeCamara = { fase: 'apagada', ...IDLE };

/** The first pictures of a camera are dark. */
const SETTLING_MS = 1000;

const NO_PERMISSION =
  'No hay permiso para usar la cámara. Actívalo en la configuración del sistema y vuelve a intentar.';
const NO_CAMERA = 'No se encontró ninguna cámara conectada.';
const IN_USE = 'La cámara está en uso por otro programa. Ciérralo y vuelve a intentar.';

const ERROR_TEXTS: Readonly<Record<string, string>> = {
  NotAllowedError: NO_PERMISSION,
  SecurityError: NO_PERMISSION,
  NotFoundError: NO_CAMERA,
  OverconstrainedError: NO_CAMERA,
  NotReadableError: IN_USE,
  AbortError: IN_USE,
};

const nameOf = (error: unknown): string => (error as Error | null)?.name ?? '';

const textoDeErrorDeCamara = (error: unknown): string => ERROR_TEXTS[nameOf(error)] ?? 'No se pudo abrir la cámara.';

const isMissing = (error: unknown) => ['OverconstrainedError', 'NotFoundError'].includes(nameOf(error));

const stop = (stream: MediaStream | null) => stream?.getTracks().forEach((track) => track.stop());

interface Collaborators {
  alCambiar: (state: EstadoDeCamara) => void;
  medios?: () => Pick<MediaDevices, 'getUserMedia'> | undefined;
  /** The chosen camera is gone from this computer. */
  olvidarRecordada?: () => void;
}

export class CamaraDelSocio {
  estado = CAMARA_APAGADA;
  /** Bumped by every stop: an opening that finds it changed has been overtaken. */
  #generacion = 0;
  /** Bumped by every closing of the dialog: a photo that finds it changed is of no use any more. */
  #apertura = 0;
  #temporizador: ReturnType<typeof setTimeout> | undefined;
  readonly #with: Required<Collaborators>;

  constructor(collaborators: Collaborators) {
    this.#with = { medios: () => navigator.mediaDevices, olvidarRecordada: () => {}, ...collaborators };
  }

  async abrir(deviceId?: string | null): Promise<void> {
    this.apagar();
    const generacion = this.#generacion;
    const isCurrent = () => generacion === this.#generacion;
    this.#publish({ fase: 'abriendo', ...IDLE });
    try {
      const stream = await this.#request(deviceId, isCurrent);
      if (isCurrent()) this.#publish({ fase: 'viva', stream, error: null, puedeTomar: false });
      else stop(stream);
    } catch (error) {
      if (isCurrent()) this.#publish({ fase: 'error', ...IDLE, error: textoDeErrorDeCamara(error) });
    }
  }

  async #request(deviceId: string | null | undefined, isCurrent: () => boolean): Promise<MediaStream> {
    const media = this.#with.medios();
    if (!media?.getUserMedia) throw new DOMException('No camera in this window', 'SecurityError');
    const size = { width: { ideal: 1280 }, height: { ideal: 720 } };
    if (!deviceId) return media.getUserMedia({ video: size, audio: false });
    try {
      return await media.getUserMedia({ video: { ...size, deviceId: { exact: deviceId } }, audio: false });
    } catch (error) {
      if (!isMissing(error) || !isCurrent()) throw error;
      this.#with.olvidarRecordada();
      return media.getUserMedia({ video: size, audio: false });
    }
  }

  /** The live picture has appeared. */
  primerCuadro(): void {
    if (this.estado.fase !== 'viva' || this.estado.puedeTomar || this.#temporizador) return;
    const { estado } = this;
    this.#temporizador = setTimeout(() => this.#publish({ ...estado, puedeTomar: true }), SETTLING_MS);
  }

  /** Hands over the photo, unless the dialog was closed before it was ready. */
  async siSigue(photo: Promise<Blob | null>, receive: (photo: Blob | null) => void): Promise<void> {
    const apertura = this.#apertura;
    const ready = await photo;
    if (apertura === this.#apertura) receive(ready);
  }

  apagar(): void {
    this.#generacion++;
    clearTimeout(this.#temporizador);
    this.#temporizador = undefined;
    stop(this.estado.stream);
    if (this.estado.fase !== 'apagada') this.#publish(CAMARA_APAGADA);
  }

  cerrar(): void {
    this.#apertura++;
    this.apagar();
  }

  #publish(state: EstadoDeCamara): void {
    this.estado = state;
    this.#with.alCambiar(state);
  }
}
