/** Whether the backend is up, which desk versions it accepts, and its clock. */
import { publicRoute } from '../../core/routes';

export default [
  publicRoute('GET /health', ({ switches, clock }) => ({
    status: 'ok',
    timestamp: clock.iso(),
    clientPolicy: switches.clientPolicy,
  })),
  publicRoute('GET /health/ping', ({ clock }) => ({ timestamp: clock.iso() })),
];
