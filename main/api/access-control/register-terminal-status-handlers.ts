/** Answers what the window asks of the terminal supervisor. */
import { isValidIpv4 } from '@/common/text/ipv4';
import { okResult, validationErrorResult } from '@main/bridge/envelope';
import type { TerminalSupervisor } from '@main/services/terminal-supervisor/terminal-supervisor';
import type { TerminalTopology } from '@main/services/terminal-supervisor/usb/terminal-topology';
import type { RequestHandlers } from '@main/shell/handle';

const STATUS_ERROR = 'TERMINAL_STATUS_ERROR';
const TOPOLOGY_ERROR = 'TERMINAL_TOPOLOGY_ERROR';

export function registerTerminalStatusHandlers(
  requests: RequestHandlers,
  supervisor: Pick<TerminalSupervisor, 'getSnapshot' | 'runNow'>,
  topology: TerminalTopology,
): void {
  requests.handleSafely('db:access-control:get-terminal-status', STATUS_ERROR, 'getSnapshot failed', () =>
    supervisor.getSnapshot(),
  );
  requests.handleSafely('db:access-control:refresh-terminal-status', STATUS_ERROR, 'runNow failed', (params) =>
    supervisor.runNow({ releerCaminoUsb: params?.caminoUsb === true }),
  );
  requests.handleChecked(
    'db:access-control:record-terminal-topology',
    TOPOLOGY_ERROR,
    'recordTerminalTopology failed',
    async (params) =>
      isValidIpv4(params?.ip)
        ? okResult(await topology.record(params.ip.trim(), params.link ?? null))
        : validationErrorResult('IP del terminal inválida'),
  );
  requests.handleSafely('db:access-control:get-terminal-topology', TOPOLOGY_ERROR, 'getTerminalTopology failed', () =>
    topology.read(),
  );
}
