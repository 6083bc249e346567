/** Whether the service answers, which desk versions it wants, and its clock. */
import { publicRoute } from '../../core/routes';

export default [
  publicRoute('GET /health', ({ switches, clock }) => ({
    status: 'ok',
    timestamp: clock.iso(),
    clientPolicy: switches.clientPolicy,
  })),
  publicRoute('GET /health/ping', ({ clock }) => ({ timestamp: clock.iso() })),
];
