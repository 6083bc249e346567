/** Members, their detail page, registration and renewal. */
import { action, amount, area, figure, section, tab } from '../define-node';

/**
 * Lists what can be granted around members, from the list screen to the detail page, registration,
 * renewal and granted days. Actions on the list have keys directly under 'members', while those of
 * one member's page sit under 'members.detail' with its tabs. Reading mostly rests on
 * members:read; writing asks for the permission of the data it touches, so changes to validity use
 * membership_adjustments and turnstile work uses check_in:update. Registration, renewal and the
 * list of granted days are marked explicit, and their help says why each stands apart.
 */
export const members = [
  area('members', 'Socios', ['members:read'], { route: '/members' }),
  figure('members.summary', 'Tarjetas de resumen', [], {
    legacy: ['members:admin'],
    fallback: 'hide',
    help: 'Tarjetas de socios activos, por vencer, vencidos, sin membresía y total. Son conteos que llegan a todos: ocultarlas es sólo de pantalla.',
  }),
  action('members.notify_many', 'Avisar a varios socios', ['members:update'], {
    help: 'Manda un mismo aviso a los socios elegidos de la lista. Por la app necesita internet (POST /gym-announcements) y pide members:update.',
  }),
  action(
    'members.add_days_many',
    'Agregar días a varios socios',
    ['membership_adjustments:create', 'check_in:update'],
    {
      help: 'Regala días de vigencia a los socios elegidos y los actualiza en el torniquete. Necesita internet (POST /membership-adjustments/apply) y pide membership_adjustments:create.',
    },
  ),
  action('members.closure_days', 'Días por cierre', ['membership_adjustments:admin', 'check_in:update'], {
    help: 'Regala días a todos los que cumplen un criterio, por ejemplo tras un cierre. Necesita internet (POST /membership-adjustments/apply-bulk) y pide membership_adjustments:admin.',
  }),
  action('members.validate_sync', 'Validar sincronización', ['members:admin', 'check_in:update'], {
    help: 'Compara a los socios con lo que guarda cada torniquete. Lo hace esta computadora con los terminales y pide check_in:update.',
  }),
  action('members.export', 'Exportar padrón', ['members:admin'], {
    help: 'Descarga el padrón completo en una hoja de cálculo, con datos personales. Sale de esta computadora, sin internet.',
  }),
  action('members.check_in', 'Registrar asistencia', ['members:update'], {
    help: 'Anota a mano la asistencia de un socio. Necesita internet (POST /members/:id/check-in) y pide members:update.',
  }),
  action('members.suspend', 'Suspender o reactivar cuenta', ['members:update'], {
    help: 'Suspende la cuenta de un socio o la vuelve a activar. Necesita internet (POST /members/:id/suspend) y pide members:update.',
  }),
  action('members.device', 'Sincronizar con el torniquete y registrar huella', ['check_in:update'], {
    help: 'Manda al socio al torniquete y registra su huella. Lo hace esta computadora con el terminal y pide check_in:update.',
  }),
  action('members.remove_device', 'Eliminar del dispositivo', ['members:delete', 'check_in:update'], {
    help: 'Borra al socio del torniquete: deja de pasar hasta que se sincronice otra vez. Lo hace esta computadora con el terminal y pide check_in:update.',
  }),
  section('members.detail', 'Detalle del socio', ['members:read'], { route: '/members/:id' }),
  action('members.detail.edit', 'Editar información del socio', ['members:update'], {
    help: 'Cambia los datos y la foto del socio. Los de la persona necesitan internet (PATCH /members/:id/person); los demás suben después (PATCH /members/:id). Pide members:update.',
  }),
  action('members.detail.add_days', 'Agregar días de vigencia', ['membership_adjustments:create', 'check_in:update'], {
    help: 'Regala días de vigencia a un socio, o deshace los que se le dieron. Necesita internet (POST /membership-adjustments/apply) y pide membership_adjustments:create.',
  }),
  action('members.detail.remove_days', 'Quitar días de vigencia', ['membership_adjustments:admin', 'check_in:update'], {
    help: 'Descuenta días de vigencia a un socio. Necesita internet (POST /membership-adjustments/apply-penalty) y pide membership_adjustments:admin.',
  }),
  action('members.detail.nubo', 'Invitar a Nubo o revocar el vínculo', ['members:update'], {
    help: 'Invita al socio a la app o corta su vínculo con el gimnasio. Necesita internet (POST /members/:id/invite-to-nubo) y pide members:update.',
  }),
  action('members.detail.notify', 'Escribir aviso', ['members:update'], {
    help: 'Manda un aviso al socio. Por la app necesita internet (POST /gym-announcements) y pide members:update.',
  }),
  action('members.detail.agreements', 'Acreditar, revalidar o revocar convenio', ['members:update'], {
    help: 'Confirma que el socio trabaja en una empresa con convenio, o le quita el descuento. Funciona sin internet (sube con POST /corporate-agreement-members) y pide members:update.',
  }),
  tab('members.detail.account', 'Cuenta', ['members:read']),
  amount('members.detail.account.payments', 'Montos de inscripción y mantenimiento anual', ['cash_cut:read'], {
    fallback: 'mask',
    carriedBy: ['cash_cut:read'],
    ownerCarried: true,
    columns: ['member_fee_amounts.amount'],
    help: 'Lo que el socio pagó de inscripción y de mantenimiento anual. Llega con cash_cut:read y a quien hizo el cobro; a los demás les salen asteriscos.',
  }),
  tab('members.detail.personal', 'Personal', ['members:read']),
  tab('members.detail.fitness', 'Fitness', ['members:read']),
  tab('members.detail.emergency', 'Emergencia', ['members:read']),
  tab('members.detail.health', 'Salud', ['members:read']),
  tab('members.detail.documents', 'Documentos', ['members:read']),
  action('members.detail.documents.download', 'Descargar documentos firmados', ['members:read'], {
    help: 'Abre el documento que el socio firmó. Necesita internet y pide members:read.',
  }),
  action('members.detail.documents.request', 'Pedir la firma de documentos', ['members:update'], {
    help: 'Pide al socio que firme, aquí o en su teléfono. Necesita internet (POST /member-documents/signing-requests) y pide members:update.',
  }),
  section('members.new', 'Registro de Nuevo Socio', ['members:create'], {
    route: '/members/new',
    explicit: true,
    help: 'Da de alta a un socio y le vende su plan. Va aparte porque escribe.',
  }),
  action('members.new.agreement', 'Acreditar convenio en el alta', ['members:update'], {
    help: 'Aplica el descuento de una empresa desde el alta. Funciona sin internet (sube con POST /corporate-agreement-members) y pide members:update.',
  }),
  section('members.renew', 'Renovar / Actualizar Membresía', ['members:update'], {
    route: '/members/renew/:id',
    explicit: true,
    help: 'Renueva o cambia el plan de un socio. Va aparte porque escribe.',
  }),
  section('members.adjustments', 'Días otorgados', ['membership_adjustments:read'], {
    route: '/members/adjustments',
    explicit: true,
    help: 'Lista de los días regalados a socios, lote por lote. Va aparte porque pide el permiso de Ajustes de Vigencia.',
  }),
  action('members.adjustments.revert_batch', 'Deshacer un lote', ['membership_adjustments:admin', 'check_in:update'], {
    help: 'Retira los días que dio un lote entero. Necesita internet (POST /membership-adjustments/batches/:id/revert) y pide membership_adjustments:admin.',
  }),
];
