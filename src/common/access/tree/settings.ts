/** Settings of the gym, its branches and this computer. */
import { action, area, section, tab } from '../define-node';

/**
 * Lists the settings area with its sections, tabs and actions as one flat array, nested only
 * through the dotted ids. Sections and tabs that ask for exactly settings:read, as the area does,
 * are left plain; those that ask for anything else are marked explicit, with a help text that says
 * why they stand apart. For example, settings.calendar is plain, while settings.access_log asks
 * for access_log:read and is explicit. An action may need a permission from another family than
 * its section: the sales folio prefix sits under a settings:admin section but asks for pos:admin.
 * Keep each permission list in step with the help text that repeats it.
 */
export const settings = [
  area('settings', 'Configuración', ['settings:read'], {
    route: '/admin/settings',
    group: 'admin',
    help: 'Calendario, tareas, sucursales y las opciones de esta computadora.',
  }),
  section('settings.calendar', 'Calendario', ['settings:read'], { route: '/calendar' }),
  tab('settings.calendar.calendar', 'Calendario', ['settings:read']),
  tab('settings.calendar.upcoming', 'Próximos Eventos', ['settings:read']),
  tab('settings.calendar.categories', 'Categorías', ['settings:read']),
  action('settings.calendar.create', 'Crear eventos y categorías', ['settings:create'], {
    help: 'Agrega eventos y categorías al calendario del gimnasio. Pide settings:create.',
  }),
  action('settings.calendar.edit', 'Editar eventos y categorías', ['settings:update'], {
    help: 'Cambia eventos y categorías del calendario. Pide settings:update.',
  }),
  action('settings.calendar.delete', 'Eliminar eventos y categorías', ['settings:delete'], {
    help: 'Quita eventos y categorías del calendario. Pide settings:delete.',
  }),
  section('settings.tasks', 'Gestión de Tareas', ['settings:read'], { route: '/tasks' }),
  tab('settings.tasks.templates', 'Plantillas', ['settings:read']),
  tab('settings.tasks.history', 'Historial de Tareas', ['settings:read']),
  action('settings.tasks.create', 'Nueva plantilla', ['settings:create'], {
    help: 'Crea una tarea que se repite y dice a quién le toca. Funciona sin internet (sube con POST /task-templates) y pide settings:create.',
  }),
  action('settings.tasks.edit', 'Editar plantilla', ['settings:update'], {
    help: 'Cambia una tarea que se repite. Funciona sin internet (sube con PATCH /task-templates/:id) y pide settings:update.',
  }),
  action('settings.tasks.delete', 'Eliminar plantilla', ['settings:delete'], {
    help: 'Deja de repetir una tarea. Funciona sin internet (sube con DELETE /task-templates/:id) y pide settings:delete.',
  }),
  section('settings.announcement_templates', 'Plantillas de Avisos', ['settings:read'], {
    route: '/admin/announcement-templates',
  }),
  action(
    'settings.announcement_templates.edit',
    'Editar plantillas de avisos',
    ['settings:create', 'settings:update', 'settings:delete'],
    {
      help: 'Crea, cambia y elimina los textos listos para avisar. Funciona sin internet (sube con POST /announcement-templates) y pide settings:create, settings:update y settings:delete.',
    },
  ),
  section('settings.branches', 'Sucursales', ['settings:admin'], {
    route: '/branches',
    explicit: true,
    help: 'Las sucursales del gimnasio. Va aparte porque pide administrar la configuración.',
  }),
  action('settings.branches.create', 'Agregar sucursal', ['settings:create'], {
    help: 'Da de alta una sucursal. Necesita internet (POST /branches) y pide settings:create.',
  }),
  action('settings.branches.edit', 'Editar sucursal', ['settings:update'], {
    help: 'Corrige los datos de una sucursal. Necesita internet (PATCH /branches/:id) y pide settings:update.',
  }),
  action('settings.branches.delete', 'Eliminar sucursal', ['settings:delete'], {
    sinPantalla: 'Ninguna pantalla elimina sucursales.',
  }),
  section('settings.branch_config', 'Configuración de Sucursal', ['settings:admin'], {
    route: '/branch-config',
    explicit: true,
    help: 'Cuotas, impuestos, folios, marca y documentos de la sucursal. Va aparte porque cambia lo que se cobra.',
  }),
  action(
    'settings.branch_config.save',
    'Guardar la configuración de la sucursal',
    ['settings:update', 'settings:create'],
    {
      help: 'Guarda cuotas, capacidad, impuestos y logo. Necesita internet (PATCH /branches/:id/fee-config y otras) y pide settings:update y settings:create.',
    },
  ),
  action('settings.branch_config.sales_folio', 'Cambiar el prefijo de folio de ventas', ['pos:admin'], {
    help: 'Cambia las letras con que empieza el folio de las ventas. Necesita internet (PATCH /sales-folios/:branchId) y pide pos:admin.',
  }),
  action('settings.branch_config.member_folio', 'Cambiar el prefijo de folio de socios', ['members:admin'], {
    help: 'Cambia las letras con que empieza el número de socio. Necesita internet (PATCH /members/folio-config/:branchId/prefix) y pide members:admin.',
  }),
  action(
    'settings.branch_config.documents',
    'Subir y eliminar documentos legales',
    ['settings:create', 'settings:delete'],
    {
      help: 'Sube el reglamento y los contratos que firman los socios, o los quita. Necesita internet (POST /gym-documents) y pide settings:create y settings:delete.',
    },
  ),
  action(
    'settings.branch_config.recipients',
    'Editar destinatarios de los avisos de la sucursal',
    ['reports:create', 'reports:update', 'reports:delete'],
    {
      help: 'Elige a qué correos llegan los reportes. Necesita internet (POST /branch-notification-recipients) y pide reports:create, reports:update y reports:delete.',
    },
  ),
  section('settings.printer_config', 'Personalización de Tickets', ['settings:admin'], {
    route: '/printer-config',
    explicit: true,
    help: 'Cómo se ven los tickets. Va aparte porque pide administrar la configuración.',
  }),
  action('settings.printer_config.branding', 'Cambiar logo y mensaje del ticket', ['settings:update'], {
    help: 'Cambia el logo y el mensaje al pie del ticket. Necesita internet (POST /branch-ticket-branding) y pide settings:update.',
  }),
  section('settings.workstation', 'Configuración de Impresora', ['settings:admin'], {
    route: '/admin/workstation',
    explicit: true,
    help: 'El nombre de esta computadora y su impresora de tickets. Va aparte porque pide administrar la configuración.',
  }),
  section('settings.access_control', 'Control de Acceso', ['settings:admin'], {
    route: '/access-control/devices',
    explicit: true,
    help: 'Los torniquetes y su conexión. Va aparte porque pide administrar la configuración.',
  }),
  tab('settings.access_control.monitor', 'Monitor en Tiempo Real', ['settings:admin', 'check_in:read'], {
    explicit: true,
    help: 'Cada entrada en el momento en que pasa. Va aparte porque pide también el permiso de Registro de Asistencia.',
  }),
  action('settings.access_control.retention', 'Configurar la retención del terminal', ['settings:admin'], {
    help: 'Cuántos días sigue en el torniquete un socio vencido. Necesita internet (PATCH /access-control-config) y pide settings:admin.',
  }),
  section('settings.member_import', 'Importar Socios', ['members:create', 'members:admin'], {
    route: '/admin/member-import',
    explicit: true,
    help: 'Da de alta muchos socios desde una hoja de cálculo. Va aparte porque escribe.',
  }),
  section('settings.permission_guide', 'Guía de Permisos', ['settings:read'], { route: '/admin/permission-guide' }),
  section('settings.integrations', 'Integraciones', ['settings:admin'], {
    route: '/admin/integrations',
    explicit: true,
    help: 'Credenciales para otros servicios y avisos de la app. Va aparte porque pide administrar la configuración.',
  }),
  action(
    'settings.integrations.notices',
    'Configurar avisos automáticos, su ventana y el correo a socios',
    ['members:admin'],
    {
      help: 'Decide qué avisos salen solos, a qué horas y desde qué correo. Necesita internet (PATCH /gym-announcements/automatic-notices) y pide members:admin.',
    },
  ),
  section('settings.diagnostics', 'Diagnóstico del Sistema', ['settings:read'], { route: '/admin/diagnostics' }),
  action(
    'settings.diagnostics.reset_setup',
    'Reiniciar la configuración inicial de esta computadora',
    ['settings:admin'],
    {
      help: 'Vuelve a pedir los pasos del primer arranque. Sólo afecta a esta computadora.',
    },
  ),
  section('settings.sync_errors', 'Errores de Sincronización', ['settings:read'], { route: '/admin/sync-errors' }),
  action('settings.sync_errors.retry', 'Reintentar o descartar un cambio', ['settings:update'], {
    help: 'Vuelve a mandar un cambio que el servidor rechazó, o lo descarta. Se decide en la computadora donde se hizo el cambio.',
  }),
  action('settings.sync_errors.server', 'Ver y reparar ventas incompletas del servidor', ['reports:read'], {
    help: 'Lista de lo que el servidor guardó incompleto, con lo que hay que reparar a mano. Necesita internet (GET /sync-telemetry/drops) y pide reports:read.',
  }),
  section('settings.access_log', 'Bitácora de accesos', ['access_log:read'], {
    route: '/admin/access-log',
    explicit: true,
    help: 'Quién entró al sistema, cuándo y desde dónde. Va aparte porque pide el permiso de la Bitácora.',
  }),
  action('settings.access_log.close', 'Cerrar la sesión de otro equipo', ['access_log:update'], {
    help: 'Cierra la sesión que alguien dejó abierta en otro equipo. Necesita internet (POST /access-log/:id/close) y pide access_log:update.',
  }),
  section('settings.setup_wizard', 'Asistente de Configuración', ['settings:update'], {
    route: '/admin/setup-wizard',
    explicit: true,
    help: 'Repite los pasos del primer arranque en esta computadora. Va aparte porque cambia su configuración.',
  }),
];
