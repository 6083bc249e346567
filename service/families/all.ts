/** Every family of the REST API. A new family is a file here and a line in one of these lists. */
import type { OpenCall, Routes } from '../core/routes';
import { attendanceRoutes } from './attendance';
import { openSignInRoutes, signInRoutes } from './auth';
import { branchRoutes } from './branches';
import { cashRoutes } from './cash';
import { cashCutReportRoutes } from './cash-cut-report';
import { challengeRoutes } from './challenges';
import { doorRoutes } from './door';
import { healthRoutes } from './health';
import { knownPeopleRoutes } from './known-people';
import { maintenanceRoutes } from './maintenance';
import { memberActionRoutes } from './member-actions';
import { peopleRoutes } from './people';
import { plainRoutes } from './plain';
import { reservationRoutes } from './reservations';
import { salesRoutes } from './sales';
import { stockRoutes } from './stock';
import { storageRoutes } from './storage';
import { telemetryRoutes } from './telemetry';
import { ticketBrandingRoutes } from './ticket-branding';

/** For callers who are not signed in. */
export const openRoutes: Routes<OpenCall> = { ...healthRoutes, ...openSignInRoutes };

/**
 * Handlers for callers with a session, merged into one table by method and path together, such as
 * 'POST /sales'. If two families define the same key, the later spread replaces the earlier
 * handler without any error, so the order of these lines decides which one answers. The plain
 * families come near the top, so a more specific family below them wins over a plain route with
 * the same key. Keys that differ only in method stay side by side.
 */
export const routes: Routes = {
  ...signInRoutes,
  ...plainRoutes,
  ...salesRoutes,
  ...reservationRoutes,
  ...cashRoutes,
  ...cashCutReportRoutes,
  ...peopleRoutes,
  ...knownPeopleRoutes,
  ...memberActionRoutes,
  ...attendanceRoutes,
  ...stockRoutes,
  ...maintenanceRoutes,
  ...doorRoutes,
  ...challengeRoutes,
  ...telemetryRoutes,
  ...storageRoutes,
  ...branchRoutes,
  ...ticketBrandingRoutes,
};
