/** What the window asks of the `system` namespace and what comes back, channel by channel. */

export type WindowTheme = 'light' | 'dark' | 'system';

/** An action that needs administrator rights, with the parameters that a window may give. */
interface ElevationRequest {
  action: string;
  interfaceAlias?: string;
  ip?: string;
}

export interface ElevationResult {
  ok: boolean;
  action: string;
  message: string;
  /** The user refused the operating system's prompt. */
  cancelled?: boolean;
  wasDhcp: boolean;
  /** Fixed addresses that the action took off the adapter. */
  removed: { ip: string; prefixLength: number }[];
  previousValue?: string;
  linkStatus?: string;
}

export type FaseDeActualizacion =
  | 'inactivo'
  | 'sin-novedad'
  | 'descargando'
  | 'lista'
  | 'instalando'
  /** Updates are impossible in this run; the user has to reinstall by hand. */
  | 'no-disponible';

export interface EstadoDeActualizacion {
  fase: FaseDeActualizacion;
  actual: string;
  /** The newer version that is downloading or downloaded. */
  version: string | null;
  porcentaje: number | null;
  revisadoEn: string | null;
}

export type ResultadoDeInstalacion =
  | { ok: true }
  | { ok: false; motivo: 'venta-en-curso' | 'sin-descarga' | 'sin-elevador' };

export interface SystemRequests {
  'system:elevation:run': (params: ElevationRequest) => ElevationResult;
  'system:update:get-status': () => EstadoDeActualizacion;
  'system:update:install': (params: { ventaEnCurso: boolean }) => ResultadoDeInstalacion;
  'system:firma:abrir-ventana': (params: { url: string }) => { abierta: true };
  'system:reloj:diagnosticar-https': (params: { url: string }) => { certificadoFueraDeFecha: boolean };
  'system:equipo:nombre': () => { nombre: string };
  'system:window:theme': (params: { tema: WindowTheme }) => { aplicado: boolean };
}
