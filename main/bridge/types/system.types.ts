/** What the window asks of the `system` namespace and what comes back, channel by channel. */

export interface SystemRequests {
  'system:elevation:run': (params: unknown) => unknown;
  'system:update:get-status': () => unknown;
  'system:update:install': (params: unknown) => unknown;
  'system:firma:abrir-ventana': (params: unknown) => unknown;
  'system:reloj:diagnosticar-https': (params: unknown) => unknown;
  'system:equipo:nombre': () => unknown;
  'system:window:theme': (params: unknown) => unknown;
}
