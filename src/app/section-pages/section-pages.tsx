/** The hub pages that the administration's menu opens. */
import {
  Award,
  BadgePercent,
  Banknote,
  CalendarRange,
  ClipboardCheck,
  CloudAlert,
  DoorOpen,
  FileSpreadsheet,
  Gift,
  Handshake,
  IdCard,
  KeyRound,
  ListChecks,
  Lock,
  MapPinned,
  MessageSquareText,
  Package,
  Plug,
  Printer,
  Receipt,
  ScanFace,
  ScrollText,
  ShieldQuestion,
  Stethoscope,
  Store,
  TicketPercent,
  TrendingUp,
  Users,
  WandSparkles,
  Wrench,
} from 'lucide-react';
import { ROUTES } from '@/common/routing/routes';
import { AdminIndexPageLayout } from './admin-index-page';

/**
 * Short name for the nested settings addresses. Other hubs use it too: the lockers' card sits in
 * the resources hub and the roles' card in the human resources hub, though both paths come from
 * here.
 */
const { SETTINGS } = ROUTES;

/**
 * Hands the layout plain data and takes no decision itself: which cards a session sees is settled
 * from the entries, not by conditions in this component. `path` says where a card leads and
 * `access` names the permission belonging to it. The two are written separately, so a new screen
 * needs both, and a change of address leaves the permission key as it is. The icon is passed as a
 * finished element, not as a component.
 */
export const ReportsIndexPage = () => (
  <AdminIndexPageLayout
    title="Reportes y Análisis"
    description="Visualiza métricas, estadísticas y reportes del gimnasio"
    items={[
      {
        path: ROUTES.STATISTICS,
        label: 'Estadísticas',
        description: 'Visualiza métricas detalladas, gráficos de rendimiento y análisis del negocio',
        access: 'reports.statistics',
        icon: <TrendingUp />,
      },
      {
        path: ROUTES.AFLUENCIA,
        label: 'Afluencia',
        description: 'Cuánta gente llega por hora, un día típico y cuántos hay ahora (aprox.)',
        access: 'reports.afluencia',
        icon: <Users />,
      },
    ]}
  />
);

/**
 * A session granted only `finance.cash_cut` gets a single link, to `/cash-cut`; the expenses and
 * memberships cards drop out. Expenses has several addresses under one route group, so its card
 * names the `LIST` member, whereas cash cut and memberships are single addresses. The order of the
 * entries is the order in which the cards appear, so moving one here moves it on the page.
 */
export const FinanceIndexPage = () => (
  <AdminIndexPageLayout
    title="Gestión Financiera"
    description="Administra corte de caja, gastos y membresías"
    items={[
      {
        path: ROUTES.CASH_CUT,
        label: 'Corte de Caja',
        description: 'Gestiona ingresos y egresos diarios, realiza cortes y consulta el historial',
        access: 'finance.cash_cut',
        icon: <Banknote />,
      },
      {
        path: ROUTES.EXPENSES.LIST,
        label: 'Gastos',
        description: 'Registra y administra los gastos operativos y presupuestos del gimnasio',
        access: 'finance.expenses',
        icon: <Receipt />,
      },
      {
        path: ROUTES.MEMBERSHIPS,
        label: 'Membresías',
        description: 'Administra planes, paquetes y configuración de membresías disponibles',
        access: 'finance.memberships',
        icon: <IdCard />,
      },
    ]}
  />
);

/**
 * The agreements card breaks the pattern of its neighbours: its key is `corporate_agreements`,
 * without the `promotions.` prefix that the other four carry. The key of a card therefore can't be
 * worked out from the hub it stands in, and regrouping cards must leave their `access` values
 * untouched, since grants are stored under those names. Like expenses, the agreements have a route
 * group, and the card points at its `LIST` address.
 */
export const PromotionsIndexPage = () => (
  <AdminIndexPageLayout
    title="Promociones y Fidelización"
    description="Configura descuentos, cupones y programas de lealtad"
    items={[
      {
        path: ROUTES.LOYALTY,
        label: 'Programa de Lealtad',
        description: 'Configura descuentos automáticos por fidelidad y antigüedad de miembros',
        access: 'promotions.loyalty',
        icon: <Award />,
      },
      {
        path: ROUTES.DISCOUNTS,
        label: 'Cupones y Descuentos',
        description: 'Gestiona promociones, códigos de descuento y ofertas especiales',
        access: 'promotions.discounts',
        icon: <TicketPercent />,
      },
      {
        path: ROUTES.EMPLOYEE_DISCOUNT,
        label: 'Descuento Empleados',
        description: 'Configura el porcentaje de descuento especial para el personal',
        access: 'promotions.employee_discount',
        icon: <BadgePercent />,
      },
      {
        path: ROUTES.CORPORATE_AGREEMENTS.LIST,
        label: 'Convenios Empresariales',
        description: 'Empresas con descuento para sus empleados, por volumen de socios acreditados',
        access: 'corporate_agreements',
        icon: <Handshake />,
      },
      {
        path: ROUTES.REWARDS,
        label: 'Recompensas',
        description: 'Administra el programa de fidelización y canje de puntos',
        access: 'promotions.rewards',
        icon: <Gift />,
      },
    ]}
  />
);

/**
 * `path` is where a card leads by default, not always its final link. With only
 * `resources.inventory.counts` granted, the inventory card stays and points to
 * `/inventory/counts`, the screen below it that the session can open. With every grant in a plain
 * browser, the links are `/inventory` and `/maintenance`: the lockers' card is left out because
 * `requiresDesktop` is a condition on top of the permission, not a replacement for it.
 */
export const ResourcesIndexPage = () => (
  <AdminIndexPageLayout
    title="Inventario y Recursos"
    description="Gestiona productos, servicios y casilleros"
    items={[
      {
        path: ROUTES.INVENTORY.LIST,
        label: 'Inventario',
        description: 'Gestiona productos, servicios, stock y proyecciones de inventario',
        access: 'resources.inventory',
        icon: <Package />,
      },
      {
        path: ROUTES.MAINTENANCE.LIST,
        label: 'Mantenimiento de Equipos',
        description: 'Programa preventivo, órdenes de trabajo y proveedores técnicos',
        access: 'resources.maintenance',
        icon: <Wrench />,
      },
      {
        path: SETTINGS.LOCKER_CONFIG,
        label: 'Configuración de Casilleros',
        description: 'Administra casilleros disponibles y configura precios de renta',
        access: 'resources.locker_config',
        requiresDesktop: true,
        icon: <Lock />,
      },
    ]}
  />
);

/**
 * The roles card takes its address from the settings routes but its permission from `hr.access`,
 * so neither can be derived from the other. When a session may open none of these cards, for
 * example with `members` as its only grant, the page still shows its title, followed by the
 * message that there is no permission for the section. The title must therefore stay meaningful
 * without any card below it.
 */
export const HumanResourcesIndexPage = () => (
  <AdminIndexPageLayout
    title="Recursos Humanos"
    description="Administra empleados, roles y permisos"
    items={[
      {
        path: ROUTES.EMPLOYEES.LIST,
        label: 'Empleados',
        description: 'Gestiona el personal, información de contacto, horarios y nóminas',
        access: 'hr.employees',
        icon: <Users />,
      },
      {
        path: ROUTES.ATTENDANCE_CHECKER,
        label: 'Checador',
        description: 'Control de asistencia, cálculo de nómina y registro de pagos',
        access: 'hr.checker',
        icon: <ClipboardCheck />,
      },
      {
        path: SETTINGS.ACCESS,
        label: 'Roles y Permisos',
        description: 'Administra roles de usuario y configura permisos de acceso al sistema',
        access: 'hr.access',
        icon: <KeyRound />,
      },
    ]}
  />
);

/**
 * Four entries carry `requiresDesktop`: workstation, access control devices, diagnostics and setup
 * wizard. The flag is set card by card, so a new screen that depends on the desktop program has to
 * state it. Several names lie close together and must not be swapped: `PRINTER_CONFIG` is the logo
 * and message on tickets, `WORKSTATION` the printer of this point of sale;
 * `ACCESS_CONTROL_DEVICES` goes with `settings.access_control`, `ACCESS_LOG` with
 * `settings.access_log`. Calendar and tasks have addresses outside the settings group, though
 * their permissions begin with `settings.`.
 */
export const SettingsIndexPage = () => (
  <AdminIndexPageLayout
    title="Configuración del Sistema"
    description="Configura calendario, tareas, sucursal y sistema"
    items={[
      {
        path: ROUTES.CALENDAR,
        label: 'Calendario',
        description: 'Gestiona eventos, días festivos y horarios especiales del gimnasio',
        access: 'settings.calendar',
        icon: <CalendarRange />,
      },
      {
        path: ROUTES.TASKS,
        label: 'Gestión de Tareas',
        description: 'Administra plantillas de tareas y asignaciones para el equipo',
        access: 'settings.tasks',
        icon: <ListChecks />,
      },
      {
        path: SETTINGS.ANNOUNCEMENT_TEMPLATES,
        label: 'Plantillas de Avisos',
        description: 'Edita los textos con los que recepción avisa a socios y personal',
        access: 'settings.announcement_templates',
        icon: <MessageSquareText />,
      },
      {
        path: SETTINGS.BRANCHES,
        label: 'Sucursales',
        description: 'Da de alta sucursales y corrige el nombre, dirección y teléfono de cualquiera de ellas',
        access: 'settings.branches',
        icon: <MapPinned />,
      },
      {
        path: SETTINGS.BRANCH_CONFIG,
        label: 'Configuración de Sucursal',
        description: 'Configura folios, impuestos y marca de ticket de la sucursal donde trabajas',
        access: 'settings.branch_config',
        icon: <Store />,
      },
      {
        path: SETTINGS.PRINTER_CONFIG,
        label: 'Personalización de Tickets',
        description: 'Configura el logo y mensaje que aparecen en los tickets de venta',
        access: 'settings.printer_config',
        icon: <ScrollText />,
      },
      {
        path: SETTINGS.WORKSTATION,
        label: 'Configuración de Impresora',
        description: 'Configura la impresora y preferencias de este punto de venta',
        access: 'settings.workstation',
        requiresDesktop: true,
        icon: <Printer />,
      },
      {
        path: SETTINGS.ACCESS_CONTROL_DEVICES,
        label: 'Control de Acceso',
        description: 'Administra dispositivos Hikvision y monitorea accesos en tiempo real',
        access: 'settings.access_control',
        requiresDesktop: true,
        icon: <ScanFace />,
      },
      {
        path: SETTINGS.MEMBER_IMPORT,
        label: 'Importar Socios',
        description: 'Importa socios desde un archivo Excel al sistema',
        access: 'settings.member_import',
        icon: <FileSpreadsheet />,
      },
      {
        path: SETTINGS.PERMISSION_GUIDE,
        label: 'Guía de Permisos',
        description: 'Consulta qué permisos se necesitan para cada funcionalidad del sistema',
        access: 'settings.permission_guide',
        icon: <ShieldQuestion />,
      },
      {
        path: SETTINGS.INTEGRATIONS,
        label: 'Integraciones',
        description: 'Administra credenciales de partners (p. ej. la app Nubo) que consumen el API de Nubo Desk',
        access: 'settings.integrations',
        icon: <Plug />,
      },
      {
        path: SETTINGS.DIAGNOSTICS,
        label: 'Diagnóstico del Sistema',
        description: 'Revisa el estado de la nube, la sincronización y los dispositivos de esta computadora',
        access: 'settings.diagnostics',
        requiresDesktop: true,
        icon: <Stethoscope />,
      },
      {
        path: SETTINGS.SYNC_ERRORS,
        label: 'Errores de Sincronización',
        description:
          'Reintenta los cambios que esta computadora no pudo subir y repara las ventas que el servidor guardó incompletas',
        access: 'settings.sync_errors',
        icon: <CloudAlert />,
      },
      {
        path: SETTINGS.ACCESS_LOG,
        label: 'Bitácora de Accesos',
        description: 'Quién entró, cuándo y desde qué equipo y red, con lo raro marcado; cierra una sesión desde aquí',
        access: 'settings.access_log',
        icon: <DoorOpen />,
      },
      {
        path: SETTINGS.SETUP_WIZARD,
        label: 'Asistente de Configuración',
        description: 'Vuelve a ejecutar el asistente para reconfigurar impresora, terminal o lector',
        access: 'settings.setup_wizard',
        requiresDesktop: true,
        icon: <WandSparkles />,
      },
    ]}
  />
);
