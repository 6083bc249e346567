/** Keeps the installed program current: which phase an update is in, when it may be asked for, and how it is installed. */
import { withTimeout } from '@/common/async/with-timeout';
import { MINUTE_MS } from '@/common/days/time-zones';
import type {
  EstadoDeActualizacion,
  FaseDeActualizacion,
  ResultadoDeInstalacion,
} from '@main/bridge/types/system.types';
import { esErrorDeRed } from '@main/shell/system/network-errors';
import type { AppUpdater, AppUpdaterEvents, LiveDownload } from './app-updater';
import type { Registro } from './update-log';

const COMPROBACION_SIN_RESPUESTA_MS = 2 * MINUTE_MS;
const DESCARGA_SIN_AVANCE_MS = 30 * MINUTE_MS;
const UPDATER_STEP_LIMIT_MS = 6000;

type Paso = () => Promise<unknown> | void;

export interface DeskUpdaterDeps {
  /** Throws when there can be no updates on this computer. */
  crearActualizador: (options: {
    feed: string;
    mayDownload: () => boolean;
    events: AppUpdaterEvents;
  }) => Promise<AppUpdater>;
  versionActual: string;
  canal: string | undefined;
  /** Address of the service's update host. */
  feedBase: string;
  /** True only for an installed build on Windows. */
  empaquetada: boolean;
  /** From here on the program may no longer quit by itself. */
  prepararCierre: () => void;
  detenerHuellas: Paso;
  matarArbolDeHuellas: Paso;
  cerrarServicios: Paso;
  salir: (code: number) => void;
  /** Has the program start again once it has ended. */
  reiniciar: () => void;
  existe: (file: string) => boolean;
  /** Without this program the installer gets no administrator rights. */
  rutaDelElevador: string;
  registro: Registro;
  ahora?: () => number;
  topeMs?: number;
}

/** Null for a channel that has no feed. */
function updateFeedUrl(channel: string | undefined, feedBase: string): string | null {
  const name = channel?.trim().toLowerCase() || 'stable';
  return name === 'stable' || name === 'staging' ? `${feedBase.replace(/\/+$/, '')}/desk/${name}/` : null;
}

export class DeskUpdater {
  readonly #deps: DeskUpdaterDeps;
  readonly #ahora: () => number;
  readonly #topeMs: number;
  #estado: EstadoDeActualizacion;
  #creacion: Promise<void> | undefined;
  #actualizador: AppUpdater | undefined;
  #comprobacion: Promise<void> | undefined;
  #instalador: string | undefined;
  #descarga: LiveDownload | undefined;
  #avanceEn = 0;
  #avisarFalloDeRed: (() => void) | undefined;

  constructor(deps: DeskUpdaterDeps) {
    this.#deps = deps;
    this.#ahora = deps.ahora ?? Date.now;
    this.#topeMs = deps.topeMs ?? UPDATER_STEP_LIMIT_MS;
    this.#estado = {
      fase: 'inactivo',
      actual: deps.versionActual,
      version: null,
      porcentaje: null,
      revisadoEn: null,
    };
  }

  estado(): EstadoDeActualizacion {
    return { ...this.#estado };
  }

  /** Never fails. */
  iniciar(): Promise<void> {
    return (this.#creacion ??= this.#crear());
  }

  /** Asks the feed once for everyone who asks meanwhile. Never fails. */
  comprobar(): Promise<void> {
    return (this.#comprobacion ??= this.#comprobarUnaVez()
      .catch((error: unknown) => this.#deps.registro.error('La comprobación falló de forma inesperada:', error))
      .finally(() => (this.#comprobacion = undefined)));
  }

  /** The one listener for checks and downloads that the network cut short; answers how to take it away. */
  alFallarLaRed(avisar: () => void): () => void {
    this.#avisarFalloDeRed = avisar;
    return () => {
      if (this.#avisarFalloDeRed === avisar) this.#avisarFalloDeRed = undefined;
    };
  }

  /** Ends the program when it succeeds. */
  async instalar({ ventaEnCurso }: { ventaEnCurso: boolean }): Promise<ResultadoDeInstalacion> {
    const { existe, rutaDelElevador, registro, prepararCierre, salir } = this.#deps;
    const { fase, version } = this.#estado;
    if (fase === 'instalando') return { ok: true };
    if (ventaEnCurso) return { ok: false, motivo: 'venta-en-curso' };
    if (!this.#actualizador || fase !== 'lista') return { ok: false, motivo: 'sin-descarga' };
    if (!existe(rutaDelElevador)) {
      this.#pasarA('no-disponible');
      registro.error(`Falta ${rutaDelElevador}: desde la app no se puede instalar`);
      return { ok: false, motivo: 'sin-elevador' };
    }
    if (this.#instalador && !existe(this.#instalador)) {
      registro.warn(`El instalador descargado ya no está (${this.#instalador}): se vuelve a descargar`);
      this.#instalador = undefined;
      this.#pasarA('sin-novedad');
      void this.comprobar();
      return { ok: false, motivo: 'sin-descarga' };
    }
    this.#pasarA('instalando', version, 100);
    prepararCierre();
    registro.info(`Instalando ${version}: se cierran los servicios antes del instalador`);
    await this.#cerrarTodo();
    await this.#lanzarInstalador(this.#actualizador);
    salir(0);
    return { ok: true };
  }

  async #crear(): Promise<void> {
    const { empaquetada, canal, feedBase, registro, crearActualizador, versionActual } = this.#deps;
    if (!empaquetada) return;
    const feed = updateFeedUrl(canal, feedBase);
    if (!feed) {
      this.#pasarA('no-disponible');
      registro.error(`KORVANE_UPDATE_CHANNEL desconocido (${JSON.stringify(canal)}): sin actualizaciones automáticas`);
      return;
    }
    try {
      this.#actualizador = await crearActualizador({
        feed,
        mayDownload: () => this.#estado.fase === 'sin-novedad' || this.#estado.fase === 'descargando',
        events: this.#events,
      });
      this.#pasarA('sin-novedad');
      registro.info(`Actualizaciones desde ${feed}latest.yml (instalada ${versionActual})`);
    } catch (error) {
      this.#pasarA('no-disponible');
      registro.error('No se pudo iniciar el actualizador:', error);
    }
  }

  get #esFinal(): boolean {
    return this.#estado.fase === 'instalando' || this.#estado.fase === 'no-disponible';
  }

  /** Nothing that arrives late leads out of a final phase. */
  #pasarA(fase: FaseDeActualizacion, version: string | null = null, porcentaje: number | null = null): void {
    if (!this.#esFinal) this.#estado = { ...this.#estado, fase, version, porcentaje };
  }

  /** A download that ended badly is never resumed: the next check begins it anew. */
  #soltarDescarga(): void {
    if (this.#estado.fase === 'descargando') this.#pasarA('sin-novedad');
  }

  readonly #events: AppUpdaterEvents = {
    available: (version) => {
      if (this.#estado.fase === 'descargando' || this.#estado.fase === 'lista') return;
      this.#avanceEn = this.#ahora();
      this.#pasarA('descargando', version, 0);
    },
    notAvailable: () => {
      const { fase } = this.#estado;
      if (fase !== 'lista' && !(fase === 'descargando' && this.#descarga)) this.#pasarA('sin-novedad');
    },
    progress: (percent) => {
      if (this.#estado.fase !== 'descargando') return;
      this.#avanceEn = this.#ahora();
      this.#estado.porcentaje = Number.isFinite(percent) ? Math.min(100, Math.max(0, Math.round(percent))) : null;
    },
    downloaded: (version, installer) => {
      if (this.#esFinal) return;
      this.#instalador = installer;
      this.#pasarA('lista', version, 100);
    },
    cancelled: () => this.#soltarDescarga(),
    failed: (error) => {
      this.#deps.registro.warn('Error del actualizador:', error);
      const descargaba = this.#estado.fase === 'descargando';
      this.#soltarDescarga();
      if (descargaba && esErrorDeRed(error)) this.#avisarFalloDeRed?.();
    },
  };

  async #comprobarUnaVez(): Promise<void> {
    await this.iniciar();
    if (!this.#actualizador) return;
    await this.#cancelarDescargaParada();
    if (this.#estado.fase !== 'sin-novedad') return;
    this.#estado.revisadoEn = new Date(this.#ahora()).toISOString();

    const { registro } = this.#deps;
    let soltada = false;
    const respuesta = this.#actualizador.check().then(
      (descarga) => {
        if (soltada) registro.info('La comprobación soltada respondió tarde');
        if (descarga) this.#seguir(descarga);
      },
      (error: unknown) => (soltada ? this.#falloTarde(error) : this.#fallo(error)),
    );
    await withTimeout(respuesta, COMPROBACION_SIN_RESPUESTA_MS, () => {
      soltada = true;
      const minutos = COMPROBACION_SIN_RESPUESTA_MS / MINUTE_MS;
      registro.warn(`La comprobación no respondió en ${minutos} min: se suelta y se vuelve a preguntar`);
      if (!this.#descarga) this.#avisarFalloDeRed?.();
    });
  }

  /** Only the first live download counts: a later answer may carry the same one again. */
  #seguir(descarga: LiveDownload): void {
    if (this.#descarga) return;
    this.#descarga = descarga;
    void descarga.settled.then(() => {
      if (this.#descarga === descarga) this.#descarga = undefined;
    });
  }

  #fallo(error: unknown): void {
    const { registro } = this.#deps;
    if (this.#descarga) {
      registro.warn('Comprobación fallida con una descarga en curso (se deja seguir):', error);
      return;
    }
    const porLaRed = esErrorDeRed(error);
    registro.warn(`Comprobación fallida ${porLaRed ? 'por la red' : '(se reintenta en la siguiente)'}:`, error);
    this.#soltarDescarga();
    if (porLaRed) this.#avisarFalloDeRed?.();
  }

  #falloTarde(error: unknown): void {
    this.#deps.registro.info('La comprobación soltada falló tarde:', error);
    if (!this.#descarga) this.#soltarDescarga();
  }

  async #cancelarDescargaParada(): Promise<void> {
    const { fase, version } = this.#estado;
    if (fase !== 'descargando' || this.#ahora() - this.#avanceEn < DESCARGA_SIN_AVANCE_MS) return;
    const descarga = this.#descarga;
    this.#descarga = undefined;
    this.#deps.registro.info(`La descarga de ${version} no avanza: se cancela y se vuelve a pedir`);
    descarga?.cancel();
    await this.#conTope(async () => descarga?.settled).catch((error: unknown) =>
      this.#deps.registro.warn('La descarga colgada no se asentó:', error),
    );
    this.#soltarDescarga();
  }

  async #conTope(paso: Paso): Promise<void> {
    await withTimeout((async () => paso())(), this.#topeMs, () => {
      throw new Error(`superó el tope de ${this.#topeMs} ms`);
    });
  }

  async #cerrarTodo(): Promise<void> {
    const { detenerHuellas, matarArbolDeHuellas, cerrarServicios, registro } = this.#deps;
    const pasos: [string, Paso][] = [
      // The service would start its process again, so it goes first.
      ['detener el lector de huellas', detenerHuellas],
      ['matar el árbol de fingerprint-service.exe', matarArbolDeHuellas],
      ['cerrar los servicios', cerrarServicios],
    ];
    for (const [nombre, paso] of pasos)
      await this.#conTope(paso).catch((error: unknown) => registro.warn(`No se pudo ${nombre} (se sigue):`, error));
  }

  async #lanzarInstalador(actualizador: AppUpdater): Promise<void> {
    const { existe, rutaDelElevador, registro, reiniciar } = this.#deps;
    try {
      if (!existe(rutaDelElevador)) throw new Error(`elevate.exe desapareció durante el cierre (${rutaDelElevador})`);
      if (this.#instalador && !existe(this.#instalador))
        throw new Error(`El instalador desapareció durante el cierre (${this.#instalador})`);
      await actualizador.quitAndInstall();
    } catch (error) {
      registro.error('No se pudo lanzar el instalador; la app se reinicia:', error);
      reiniciar();
    }
  }
}
