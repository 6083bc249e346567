/** Whether the service answers, which desk versions it wants, and its clock. */
import type { OpenCall, Routes } from '../core/routes';

export const healthRoutes: Routes<OpenCall> = {
  'GET /health': ({ switches, clock }) => ({
    status: 'ok',
    timestamp: clock.iso(),
    clientPolicy: switches.clientPolicy,
  }),
  'GET /health/ping': ({ clock }) => ({ timestamp: clock.iso() }),
};
