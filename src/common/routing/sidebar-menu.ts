/** The sidebar's entries, and what follows from their order: which one is lit and where the home path leads. */
import { firstAllowedPath, routeNodeKey, type AccessState } from '../access/session-access';
import { ROUTES } from './routes';

export interface MenuRoute {
  path: string;
  label: string;
  description: string;
  /** Further paths that light this line, with all that lies below them. */
  relatedPaths?: readonly string[];
  /** Where the line leads when the session may not open its own path; only on filtered copies. */
  href?: string;
}

interface MenuGroup {
  groupTitle: string;
  routes: readonly MenuRoute[];
}

export interface SubMenu {
  title: string;
  description: string;
  routes?: readonly MenuRoute[];
  groups?: readonly MenuGroup[];
}

export interface MenuEntry {
  /** With a submenu it only names the entry and is never opened. */
  path: string;
  label: string;
  href?: string;
  subMenu?: SubMenu;
}

export const SIDEBAR_MENU: readonly MenuEntry[] = [
  { path: ROUTES.DASHBOARD, label: 'Dashboard' },
  { path: ROUTES.RECEPTION, label: 'Recepción' },
  { path: ROUTES.LOANS, label: 'Préstamos' },
  { path: ROUTES.MEMBERS.LIST, label: 'Socios' },
  { path: ROUTES.USERS.LIST, label: 'Usuarios' },
  {
    path: ROUTES.SALES.LIST,
    label: 'Ventas / Rentas',
    subMenu: {
      title: 'Punto de Venta',
      description: 'Gestiona ventas de productos y servicios',
      routes: [
        {
          path: ROUTES.SALES.LIST,
          label: 'Punto de Venta',
          description: 'Gestiona rentas de productos y servicios',
        },
        {
          path: ROUTES.SALES.DAY_SALES,
          label: 'Ventas del Corte',
          description: 'Gestiona las ventas del corte de caja actual',
        },
        {
          path: ROUTES.LOCKERS.LIST,
          label: 'Gestión de casilleros',
          description: 'Administra la renta de casilleros',
        },
      ],
    },
  },
  {
    path: ROUTES.CLASSES.LIST,
    label: 'Clases y Citas',
    subMenu: {
      title: 'Clases y Citas',
      description: 'Gestiona clases grupales y citas con especialistas',
      routes: [
        {
          path: ROUTES.CLASSES.LIST,
          label: 'Gestión de clases',
          description: 'Administra clases grupales y horarios',
        },
        { path: ROUTES.APPOINTMENTS.LIST, label: 'Gestión de citas', description: 'Agenda citas con especialistas' },
      ],
    },
  },
  { path: ROUTES.CHALLENGES.LIST, label: 'Retos' },
  { path: ROUTES.JUKEBOX, label: 'Rockola' },
  {
    path: '/admin',
    label: 'Administración',
    subMenu: {
      title: 'Administración',
      description: 'Gestiona todos los aspectos del gimnasio',
      routes: [
        {
          path: ROUTES.ADMIN.REPORTS,
          label: 'Reportes y Análisis',
          description: 'Visualiza métricas, estadísticas y reportes del gimnasio',
          relatedPaths: [ROUTES.STATISTICS],
        },
        {
          path: ROUTES.ADMIN.FINANCE,
          label: 'Gestión Financiera',
          description: 'Administra corte de caja, gastos y membresías',
          relatedPaths: [ROUTES.CASH_CUT, ROUTES.EXPENSES.LIST, ROUTES.MEMBERSHIPS],
        },
        {
          path: ROUTES.ADMIN.PROMOTIONS,
          label: 'Promociones',
          description: 'Configura descuentos, cupones y programas de lealtad',
          relatedPaths: [ROUTES.LOYALTY, ROUTES.DISCOUNTS, ROUTES.EMPLOYEE_DISCOUNT, ROUTES.REWARDS],
        },
        {
          path: ROUTES.CORPORATE_AGREEMENTS.LIST,
          label: 'Convenios',
          description: 'Empresas con descuento para sus empleados',
        },
        {
          path: ROUTES.ADMIN.RESOURCES,
          label: 'Inventario y Recursos',
          description: 'Gestiona productos, equipos, servicios y casilleros',
          relatedPaths: [ROUTES.INVENTORY.LIST, ROUTES.SETTINGS.LOCKER_CONFIG, ROUTES.MAINTENANCE.LIST],
        },
        {
          path: ROUTES.ADMIN.HR,
          label: 'Recursos Humanos',
          description: 'Administra empleados, roles y permisos',
          relatedPaths: [ROUTES.EMPLOYEES.LIST, ROUTES.SETTINGS.ACCESS, ROUTES.ATTENDANCE_CHECKER],
        },
        {
          path: ROUTES.ADMIN.SETTINGS,
          label: 'Configuración',
          description: 'Configura calendario, tareas, sucursal y sistema',
          relatedPaths: [
            ROUTES.CALENDAR,
            ROUTES.TASKS,
            ROUTES.SETTINGS.BRANCH_CONFIG,
            ROUTES.SETTINGS.PRINTER_CONFIG,
            ROUTES.SETTINGS.WORKSTATION,
            ROUTES.SETTINGS.ACCESS_CONTROL_DEVICES,
            ROUTES.SETTINGS.MEMBER_IMPORT,
            ROUTES.SETTINGS.SYNC_ERRORS,
            ROUTES.SETTINGS.ANNOUNCEMENT_TEMPLATES,
          ],
        },
      ],
    },
  },
];

const submenuRoutes = ({ routes, groups = [] }: SubMenu): readonly MenuRoute[] =>
  routes ?? groups.flatMap((group) => group.routes);

/** Every path that the menu opens, in its order. */
export const menuPaths = (menu: readonly MenuEntry[] = SIDEBAR_MENU): string[] =>
  menu.flatMap(({ path, subMenu }) => (subMenu ? submenuRoutes(subMenu).map((route) => route.path) : path));

/** Whether the current path lights a submenu's line. */
const isPathActive = (current: string, { path, href, relatedPaths = [] }: MenuRoute): boolean =>
  current === path ||
  current === href ||
  relatedPaths.some((related) => current === related || current.startsWith(`${related}/`));

/** Whether the current path lights a top entry; a detail page below an entry's path doesn't. */
function isEntryActive(current: string, { path, href, subMenu }: MenuEntry): boolean {
  if (subMenu) return submenuRoutes(subMenu).some((route) => isPathActive(current, route));
  // The home path shows the dashboard.
  const shown = current === ROUTES.HOME ? ROUTES.DASHBOARD : current;
  return shown === path || shown === href;
}

/** A line's `aria-current`: 'page' for its own screen, 'true' for a page that belongs to it, as a member's to "Socios". */
export type MenuMark = 'page' | 'true' | undefined;

/** The access tree says which pages belong to a screen. */
function holdsPage(current: string, { path }: { path: string }): boolean {
  const page = routeNodeKey(current);
  const screen = routeNodeKey(path);
  return page !== null && screen !== null && (page === screen || page.startsWith(`${screen}.`));
}

export function routeMark(current: string, route: MenuRoute): MenuMark {
  if (isPathActive(current, route)) return 'page';
  return holdsPage(current, route) ? 'true' : undefined;
}

export function entryMark(current: string, entry: MenuEntry): MenuMark {
  if (isEntryActive(current, entry)) return 'page';
  const routes = entry.subMenu ? submenuRoutes(entry.subMenu) : [entry];
  return routes.some((route) => holdsPage(current, route)) ? 'true' : undefined;
}

type Resolve = (path: string) => string | null;

/**
 * The menu without what the session can't open. `resolve` says where a path may lead: there, to another screen, or
 * nowhere.
 */
export function filterMenuByAccess(menu: readonly MenuEntry[], resolve: Resolve): MenuEntry[] {
  return menu.flatMap((entry) => {
    const { subMenu } = entry;
    if (!subMenu) return withTarget(entry, resolve);
    if (subMenu.groups) {
      const groups = subMenu.groups
        .map((group) => ({ ...group, routes: allowedRoutes(group.routes, resolve) }))
        .filter((group) => group.routes.length > 0);
      return groups.length > 0 ? { ...entry, subMenu: { ...subMenu, groups } } : [];
    }
    if (!subMenu.routes?.length) return entry;
    const routes = allowedRoutes(subMenu.routes, resolve);
    return routes.length > 0 ? { ...entry, subMenu: { ...subMenu, routes } } : [];
  });
}

const allowedRoutes = (routes: readonly MenuRoute[], resolve: Resolve) =>
  routes.flatMap((route) => withTarget(route, resolve));

function withTarget<Line extends { path: string }>(line: Line, resolve: Resolve): Line | [] {
  const target = resolve(line.path);
  if (target === null) return [];
  return target === line.path ? line : { ...line, href: target };
}

/** The first screen of the menu that the session opens; in a preview, that the previewed role opens. */
export function firstPermittedPath(state: AccessState): string | null {
  for (const path of menuPaths()) {
    const target = firstAllowedPath(state, path);
    if (target) return target;
  }
  return null;
}

/** Where "/" leads a session that can't open the dashboard. */
export function homeRedirectTarget(state: AccessState): string | null {
  const target = firstPermittedPath(state);
  return target === ROUTES.DASHBOARD || target === ROUTES.HOME ? null : target;
}
