/**
 * Every route in the order in which it is tried: a literal path stands before any pattern that would match it too.
 * The pages themselves come from the features.
 */
import { ROUTES } from './routes';

/**
 * One entry of the route table. `requiresDesktop` is either `true` or absent, never `false`, so a
 * route without the flag makes no claim on the computer.
 */
interface RouteSlot {
  /** A pattern: each parameter matches one segment. */
  path: string;
  /** Needs this computer's hardware or local settings. */
  requiresDesktop?: true;
}

const slot = (path: string): RouteSlot => ({ path });
const desktopSlot = (path: string): RouteSlot => ({ path, requiresDesktop: true });

/**
 * The first match wins, so moving a line can change which route an address gets.
 * "/members/adjustments" also fits "/members/:id", which is why the adjustments stand before the
 * detail page; below it they would be read as a member with the id "adjustments". A list may
 * follow its detail page, because a pattern has to fit the whole path and a parameter needs at
 * least one character.
 */
export const ROUTE_ORDER: readonly RouteSlot[] = [
  slot(ROUTES.HOME),
  slot(ROUTES.DASHBOARD),
  slot(ROUTES.RECEPTION),
  slot(ROUTES.LOANS),
  slot(ROUTES.MEMBERS.NEW),
  slot(ROUTES.MEMBERS.RENEW(':id')),
  slot(ROUTES.MEMBERS.ADJUSTMENTS),
  slot(ROUTES.MEMBERS.DETAIL(':id')),
  slot(ROUTES.MEMBERS.LIST),
  slot(ROUTES.SALES.LIST),
  slot(ROUTES.SALES.DAY_SALES),
  slot(ROUTES.LOCKERS.LIST),
  slot(ROUTES.CLASSES.INSTRUCTORS.NEW),
  slot(ROUTES.CLASSES.INSTRUCTORS.EDIT(':id')),
  slot(ROUTES.CLASSES.INSTRUCTORS.DETAIL(':id')),
  slot(ROUTES.CLASSES.INSTRUCTORS.LIST),
  slot(ROUTES.CLASSES.TEMPLATES.NEW),
  slot(ROUTES.CLASSES.TEMPLATES.EDIT(':id')),
  slot(ROUTES.CLASSES.TEMPLATES.DETAIL(':id')),
  slot(ROUTES.CLASSES.SPECIALISTS.NEW),
  slot(ROUTES.CLASSES.SPECIALISTS.EDIT(':id')),
  slot(ROUTES.CLASSES.NEW),
  slot(ROUTES.CLASSES.SCHEDULE),
  slot(ROUTES.CLASSES.DETAIL(':id')),
  slot(ROUTES.CLASSES.LIST),
  slot(ROUTES.APPOINTMENTS.NEW),
  slot(ROUTES.APPOINTMENTS.EDIT(':id')),
  slot(ROUTES.APPOINTMENTS.DETAIL(':id')),
  slot(ROUTES.APPOINTMENTS.LIST),
  slot(ROUTES.CHALLENGES.DETAIL(':id')),
  slot(ROUTES.CHALLENGES.LIST),
  slot(ROUTES.JUKEBOX),
  slot(ROUTES.COMPONENTS),
  slot(ROUTES.EMPLOYEES.DETAIL(':id')),
  slot(ROUTES.EMPLOYEES.LIST),
  slot(ROUTES.USERS.DETAIL(':id')),
  slot(ROUTES.USERS.LIST),
  slot(ROUTES.ATTENDANCE_CHECKER),
  slot(ROUTES.EXPENSES.DETAIL(':id')),
  slot(ROUTES.EXPENSES.LIST),
  slot(ROUTES.MEMBERSHIPS),
  slot(ROUTES.REWARDS),
  slot(ROUTES.CALENDAR),
  slot(ROUTES.INVENTORY.COUNTS.ANALYSIS(':countId', ':productId')),
  slot(ROUTES.INVENTORY.COUNTS.NEW),
  slot(ROUTES.INVENTORY.COUNTS.DETAIL(':id')),
  slot(ROUTES.INVENTORY.COUNTS.LIST),
  slot(ROUTES.INVENTORY.PROJECTIONS),
  slot(ROUTES.INVENTORY.IMPORT),
  slot(ROUTES.INVENTORY.LIST),
  slot(ROUTES.MAINTENANCE.DETAIL(':id')),
  slot(ROUTES.MAINTENANCE.LIST),
  slot(ROUTES.CORPORATE_AGREEMENTS.DETAIL(':id')),
  slot(ROUTES.CORPORATE_AGREEMENTS.LIST),
  slot(ROUTES.CASH_CUT),
  slot(ROUTES.LOYALTY),
  slot(ROUTES.DISCOUNTS),
  slot(ROUTES.EMPLOYEE_DISCOUNT),
  slot(ROUTES.SETTINGS.BRANCHES),
  slot(ROUTES.SETTINGS.BRANCH_CONFIG),
  slot(ROUTES.SETTINGS.PRINTER_CONFIG),
  desktopSlot(ROUTES.SETTINGS.WORKSTATION),
  desktopSlot(ROUTES.SETTINGS.LOCKER_CONFIG),
  slot(ROUTES.STATISTICS),
  slot(ROUTES.AFLUENCIA),
  desktopSlot(ROUTES.SETTINGS.ACCESS_CONTROL_DEVICES),
  slot(ROUTES.SETTINGS.ACCESS),
  slot(ROUTES.SETTINGS.ACCESS_ROLE),
  slot(ROUTES.TASKS),
  slot(ROUTES.SETTINGS.PERMISSION_GUIDE),
  slot(ROUTES.SETTINGS.MEMBER_IMPORT),
  slot(ROUTES.SETTINGS.INTEGRATIONS),
  desktopSlot(ROUTES.SETTINGS.DIAGNOSTICS),
  slot(ROUTES.SETTINGS.SYNC_ERRORS),
  slot(ROUTES.SETTINGS.ACCESS_LOG),
  slot(ROUTES.SETTINGS.ANNOUNCEMENT_TEMPLATES),
  desktopSlot(ROUTES.SETTINGS.SETUP_WIZARD),
  slot(ROUTES.ADMIN.REPORTS),
  slot(ROUTES.ADMIN.FINANCE),
  slot(ROUTES.ADMIN.PROMOTIONS),
  slot(ROUTES.ADMIN.RESOURCES),
  slot(ROUTES.ADMIN.HR),
  slot(ROUTES.ADMIN.SETTINGS),
];

/**
 * Built once, in the same order as the table. "/members/:id" becomes `^/members/[^/]+/?$`: it
 * takes "/members/7", "/Members/7" and "/members/7/", but not "/members/7/edit", since a parameter
 * can't cross a slash. The expressions have no `g` flag, so `test` keeps no position between calls
 * and they can be shared.
 */
const PATTERNS = ROUTE_ORDER.map(({ path }) => ({
  path,
  shape: new RegExp(`^${path.replace(/:\w+/g, '[^/]+')}/?$`, 'i'),
}));

/** The pattern of the route that takes an address, as "/members/:id"; the address itself when none does. */
export function routePatternOf(address: string): string {
  // Cuts off the query and the fragment: "/members/7?tab=a#b" gives "/members/7". Splitting always
  // yields a first piece, even for an empty address, so the assertion holds.
  const path = address.split(/[?#]/, 1)[0]!;
  // `find` stops at the first fit, so the table's order decides here too. When no pattern fits,
  // the answer is the address already cut, without its query or fragment.
  return PATTERNS.find(({ shape }) => shape.test(path))?.path ?? path;
}
