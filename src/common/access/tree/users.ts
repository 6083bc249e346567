/** The people with an account, whatever they are to the gym. */
import { action, area, section, tab } from '../define-node';

/**
 * Lists the accounts area, its one detail section and what can be seen and done there, nested
 * through the dotted ids. Only the area and the section have a route; the tabs live inside
 * /users/:id. Viewing follows employees:read, except for the access tab, which asks for
 * access_log:read and is therefore explicit. Editing identity and roles asks for employees:update,
 * while the two actions that reach the person through the app ask for members:update, so someone
 * who may edit a user may still be unable to notify them.
 */
export const users = [
  area('users', 'Usuarios', ['employees:read'], {
    route: '/users',
    help: 'Las personas con cuenta: personal, socios, instructores y proveedores. Se rige por el permiso de Empleados.',
  }),
  section('users.detail', 'Detalle del usuario', ['employees:read'], { route: '/users/:id' }),
  tab('users.detail.data', 'Datos y funciones', ['employees:read']),
  tab('users.detail.history', 'Historial', ['employees:read']),
  tab('users.detail.access', 'Accesos', ['access_log:read'], {
    explicit: true,
    help: 'Cuándo, dónde y en qué equipo entró la persona al sistema. Va aparte porque pide el permiso de la Bitácora.',
  }),
  action('users.detail.edit', 'Guardar cambios de identidad', ['employees:update'], {
    help: 'Cambia nombre, correo y teléfono de la persona. Necesita internet (PATCH /users/:id) y pide employees:update.',
  }),
  action('users.detail.roles', 'Asignar roles', ['employees:update'], {
    help: 'Elige qué roles tiene la persona. Necesita internet (PATCH /users/:id/roles) y pide employees:update.',
  }),
  action('users.detail.notify', 'Enviar un aviso por Nubo', ['members:update'], {
    help: 'Manda un aviso a la app de la persona. Necesita internet (POST /gym-announcements) y pide members:update.',
  }),
  action('users.detail.nubo', 'Invitar a Nubo', ['members:update'], {
    help: 'Invita a la persona a la app. Necesita internet (POST /members/:id/invite-to-nubo) y pide members:update.',
  }),
];
