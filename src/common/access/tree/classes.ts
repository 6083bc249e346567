/** Group classes and appointments with specialists. */
import { action, area, section, tab } from '../define-node';

/**
 * Lists the permission nodes for two separate subtrees, group classes under `classes:*` pairs and
 * appointments under `appointments:*` pairs. The area itself carries no pair, so each screen below
 * names its own. Sections that open a form which writes, such as
 * `classes.group_classes.new_class`, are marked `explicit`, while the read sections are not.
 * Registering a person from an enrollment, an instructor form or an appointment takes
 * `employees:create`, which is apart from the right to the form around it. Ids and routes nest
 * independently: `classes.appointments.specialists.edit` lives under appointments, yet its route
 * starts with `/classes/specialists`, so neither can be derived from the other.
 */
export const classes = [
  area('classes', 'Clases y Citas', [], {
    help: 'Clases en grupo y citas con especialistas. Cada pantalla pide su propio permiso.',
  }),
  section('classes.group_classes', 'Gestión de clases', ['classes:read'], { route: '/classes' }),
  tab('classes.group_classes.calendar', 'Horario', ['classes:read'], { route: '/classes/schedule' }),
  action('classes.group_classes.calendar.enroll', 'Inscribir participante', ['classes:create'], {
    help: 'Aparta un lugar en una clase. Necesita internet (POST /class-enrollments) y pide classes:create.',
  }),
  action('classes.group_classes.calendar.cancel_enrollment', 'Cancelar inscripción', ['classes:update'], {
    help: 'Libera el lugar de una persona en una clase. Necesita internet (POST /class-enrollments/:id/cancel) y pide classes:update.',
  }),
  action('classes.group_classes.calendar.new_client', 'Registrar cliente nuevo', ['employees:create'], {
    help: 'Da de alta, sin salir de la inscripción, a quien todavía no tiene cuenta. Usa POST /users y pide employees:create.',
  }),
  tab('classes.group_classes.templates', 'Clases', ['classes:read']),
  action('classes.group_classes.templates.pause', 'Pausar, reanudar o archivar una clase', ['classes:update'], {
    help: 'Detiene una clase sin perder su horario. Necesita internet (POST /class-templates/:id/pause) y pide classes:update.',
  }),
  action('classes.group_classes.templates.delete', 'Eliminar clase', ['classes:delete'], {
    help: 'Elimina una clase y su horario. Necesita internet (DELETE /class-templates/:id) y pide classes:delete.',
  }),
  tab('classes.group_classes.instructors', 'Instructores', ['classes:read'], { route: '/classes/instructors' }),
  section('classes.group_classes.instructors.new', 'Nuevo Instructor', ['classes:create'], {
    route: '/classes/instructors/new',
    explicit: true,
    help: 'Da de alta a un instructor. Va aparte porque escribe.',
  }),
  action(
    'classes.group_classes.instructors.new.new_person',
    'Crear la cuenta de una persona nueva',
    ['employees:create'],
    {
      help: 'Sin esta acción sólo se puede vincular a alguien que ya tenga cuenta. Funciona sin internet (sube con POST /users) y pide employees:create.',
    },
  ),
  section('classes.group_classes.instructors.edit', 'Editar Instructor', ['classes:update'], {
    route: '/classes/instructors/:id/edit',
    explicit: true,
    help: 'Cambia los datos de un instructor. Va aparte porque escribe.',
  }),
  action('classes.group_classes.instructors.delete', 'Eliminar instructor', ['classes:delete'], {
    help: 'Quita a la persona de los instructores; su cuenta queda. Funciona sin internet (sube con DELETE /instructors/:id) y pide classes:delete.',
  }),
  section('classes.group_classes.new_class', 'Nueva Clase', ['classes:create'], {
    route: '/classes/new',
    explicit: true,
    help: 'Crea una clase con su horario. Va aparte porque escribe.',
  }),
  section('classes.group_classes.edit_class', 'Editar Clase', ['classes:update'], {
    route: '/classes/templates/:id/edit',
    explicit: true,
    help: 'Cambia una clase y su horario. Va aparte porque escribe.',
  }),
  section('classes.appointments', 'Gestión de citas', ['appointments:read'], { route: '/appointments' }),
  tab('classes.appointments.calendar', 'Calendario', ['appointments:read']),
  tab('classes.appointments.list', 'Lista de Citas', ['appointments:read']),
  tab('classes.appointments.specialists', 'Especialistas', ['appointments:read']),
  section('classes.appointments.specialists.new', 'Nuevo Especialista', ['appointments:create'], {
    route: '/classes/specialists/new',
    explicit: true,
    help: 'Da de alta a un especialista. Va aparte porque escribe.',
  }),
  section(
    'classes.appointments.specialists.edit',
    'Editar Especialista',
    ['appointments:update', 'appointments:create', 'appointments:delete'],
    {
      route: '/classes/specialists/:id/edit',
      explicit: true,
      help: 'Cambia los datos y los servicios de un especialista. Va aparte porque escribe.',
    },
  ),
  action('classes.appointments.specialists.delete', 'Eliminar especialista', ['appointments:delete'], {
    help: 'Quita a la persona de los especialistas. Necesita internet (DELETE /specialists/:id) y pide appointments:delete.',
  }),
  section('classes.appointments.new', 'Nueva Cita', ['appointments:create'], {
    route: '/appointments/new',
    explicit: true,
    help: 'Agenda una cita. Va aparte porque escribe.',
  }),
  action('classes.appointments.new.new_client', 'Registrar cliente nuevo', ['employees:create'], {
    help: 'Da de alta, sin salir de la cita, a quien todavía no tiene cuenta. Usa POST /users y pide employees:create.',
  }),
  section('classes.appointments.detail', 'Detalle de Cita', ['appointments:read'], { route: '/appointments/:id' }),
  action('classes.appointments.detail.manage', 'Confirmar, completar o marcar inasistencia', ['appointments:update'], {
    help: 'Dice si la cita se confirmó, se cumplió o nadie llegó. Necesita internet (POST /appointments/:id/confirm) y pide appointments:update.',
  }),
  action('classes.appointments.detail.cancel', 'Cancelar cita', ['appointments:update'], {
    help: 'Cancela la cita y deja libre el horario. Necesita internet (POST /appointments/:id/cancel) y pide appointments:update.',
  }),
  section('classes.appointments.edit', 'Editar Cita', ['appointments:update'], {
    route: '/appointments/:id/edit',
    explicit: true,
    help: 'Cambia la hora, el servicio o el especialista de una cita. Va aparte porque escribe.',
  }),
];
