/** Answers the requests about the event listener, and the openings of a door by an operator. */
import { errorMessageOr, errorResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { AccessContext } from '@main/services/access/access-context';
import type { DoorServices } from '@main/services/door/create-door-services';
import { permissionGranted } from '@main/services/door/permission-granted';
import type { RequestHandlers } from '@main/shell/handle';

/**
 * Shared by the openings for members and visitors, which differ only in their codes.
 */
const GRANT_TEXTS = {
  unidentified: 'No se pudo identificar a quién autoriza el acceso.',
  forbidden: 'No tienes permiso para dar acceso manualmente.',
  failed: 'Error al dar acceso',
};

/**
 * `deniedAction` goes to the audit log when the right is missing; `failureCode` goes back to the
 * caller when the opening itself throws. The keys are the values that `asOperator` accepts as
 * `kind`.
 */
const OPENINGS = {
  member: { ...GRANT_TEXTS, deniedAction: 'ACCESS_MANUAL_GRANT_DENIED', failureCode: 'MANUAL_GRANT_FAILED' },
  visitor: { ...GRANT_TEXTS, deniedAction: 'ACCESS_VISITOR_GRANT_DENIED', failureCode: 'VISITOR_GRANT_FAILED' },
  door: {
    unidentified: 'No se pudo identificar a quién abre la puerta.',
    forbidden: 'No tienes permiso para abrir el torniquete.',
    failed: 'Error opening door',
    deniedAction: 'ACCESS_OPEN_DOOR_DENIED',
    failureCode: 'DOOR_OPEN_FAILED',
  },
};

/**
 * None of these three requests checks an operator, unlike the openings below. Each passes a fixed
 * error code and text to `handleSafely` along with its work.
 */
function registerListenerHandlers(requests: RequestHandlers, { eventServer }: DoorServices): void {
  requests.handleSafely(
    'db:access-control:event-server-start',
    'EVENT_SERVER_START_FAILED',
    'Error starting event server',
    async (port) => {
      await eventServer.start(port);
      // Read after the start, so the logged and returned port is the one the server reports, not
      // the one requested.
      const status = eventServer.getStatus();
      console.log(`[AccessControl] Event server started on port ${status.port}`);
      return status;
    },
  );
  requests.handleSafely(
    'db:access-control:event-server-stop',
    'EVENT_SERVER_STOP_FAILED',
    'Error stopping event server',
    async () => {
      await eventServer.stop();
      console.log('[AccessControl] Event server stopped');
      return { message: 'Event server stopped' };
    },
  );
  requests.handleSafely(
    'db:access-control:event-server-status',
    'EVENT_SERVER_STATUS_FAILED',
    'Error getting event server status',
    () => eventServer.getStatus(),
  );
}

export function registerDoorHandlers(requests: RequestHandlers, context: AccessContext, door: DoorServices): void {
  const { openings } = door;

  /** @param subject what the audit log names when the operator lacks the right */
  async function asOperator<Data>(
    kind: keyof typeof OPENINGS,
    actorUserId: string | undefined,
    subject: object,
    open: () => Promise<ResultEnvelope<Data>>,
  ): Promise<ResultEnvelope<Data>> {
    // The checks run in a fixed order: identity, right, opening. `open` is called only after both
    // have passed. A request without an operator is refused without an audit entry, as there is
    // nobody to name in it.
    const { unidentified, forbidden, failed, deniedAction, failureCode } = OPENINGS[kind];
    if (!actorUserId) return errorResult('FORBIDDEN', unidentified);
    // Outside the `try` below: if the lookup itself rejects, the error goes on to the caller of
    // the handler and nothing is opened.
    if (!(await permissionGranted(context.replica, actorUserId, 'check_in', 'create'))) {
      // For a member the entry holds `actorUserId`, `memberId` and the reason; for a door,
      // `deviceId` takes the place of `memberId`.
      context.auditLog(deniedAction, { actorUserId, ...subject, reason: 'sin permiso CHECK_IN/CREATE' });
      return errorResult('FORBIDDEN', forbidden);
    }
    try {
      // The `await` is needed: returning the bare promise would let a rejection skip this `catch`.
      return await open();
    } catch (error) {
      console.error('Error opening door:', error);
      return errorResult(failureCode, errorMessageOr(error, failed));
    }
  }

  registerListenerHandlers(requests, door);
  // The optional chaining matters when the request is missing: `actorUserId` is then undefined,
  // and `asOperator` refuses before the callback passes the request on.
  requests.handle('db:access-control:grant-manual-access', (_event, request) =>
    asOperator('member', request?.actorUserId, { memberId: request?.memberId }, () =>
      openings.grantManualAccess(request),
    ),
  );
  requests.handle('db:access-control:grant-visitor-access', (_event, request) =>
    asOperator('visitor', request?.actorUserId, { visitorName: request?.visitorName }, () =>
      openings.grantVisitorAccess(request),
    ),
  );
  // A request that names no device is logged with an explicit null.
  requests.handle('db:access-control:open-door', (_event, request) =>
    asOperator('door', request?.actorUserId, { deviceId: request?.deviceId ?? null }, () => openings.openDoor(request)),
  );
}
