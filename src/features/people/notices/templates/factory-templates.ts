/** The templates that every gym starts with. Other screens open the compose dialog on their ids, so these never change. */
import type { AnnouncementCategory, TemplateInput } from './announcement-template';

/**
 * Builds one template from positional values and lets TypeScript check the category of each. The
 * title and the body are both strings, so swapping them compiles: the title comes first. The
 * result has the shape of a stored row, id included, which lets mergeTemplates spread either one
 * into the same kind of template. Both texts must be filled, since nothing checks them here.
 */
const seed = (
  id: string,
  category: AnnouncementCategory,
  targetRoleKeys: string[],
  title: string,
  body: string,
): TemplateInput & { id: string } => ({ id, category, targetRoleKeys, title, body });

/**
 * One array shared by all the templates for members. mergeTemplates copies templates only one
 * level deep, so its results hold this same array too: pushing a role into one of them would
 * readdress all the others. Replace the list, don't change it. An empty list would mean everyone,
 * not nobody.
 */
const MEMBERS = ['member'];

/**
 * The order here is the order in which mergeTemplates returns them. The id also feeds the row id
 * of a gym's edit: with another id the edit is no longer matched, so the factory text comes back
 * and the edit turns up as a template of the gym's own. Two entries with one id would share one
 * edit. A role such as 'limpieza' needn't be the gym's real key: if its role "Limpieza" has the
 * key 'aseo', resolveRoleKeys turns one into the other. Names in double braces are plain text
 * here, so a filled body can be longer than the one written.
 */
export const FACTORY_TEMPLATES = [
  seed(
    'seed-devolver-equipo',
    'recepcion',
    MEMBERS,
    'Tienes equipo por devolver',
    'Hola {{nombre}}, antes de irte pasa a recepción a devolver lo que te prestamos: {{articulo}}. Gracias.',
  ),
  seed(
    'seed-devolver-equipo-vencido',
    'recepcion',
    MEMBERS,
    'Falta devolver el equipo prestado',
    'Hola {{nombre}}, ya pasó la fecha para devolver lo que te prestamos: {{articulo}}. Pasa hoy a recepción, por favor. Gracias.',
  ),
  seed(
    'seed-cuidar-equipo',
    'equipo',
    MEMBERS,
    'Ayúdanos a cuidar el equipo',
    'Hola {{nombre}}, baja las pesas con cuidado y no las dejes caer: así evitamos accidentes y el equipo dura más. Gracias.',
  ),
  seed(
    'seed-regresar-pesas',
    'equipo',
    MEMBERS,
    'Regresa las pesas a su lugar',
    'Hola {{nombre}}, cuando termines regresa las mancuernas y los discos a su lugar para que los demás los encuentren. Gracias.',
  ),
  seed(
    'seed-limpiar-aparato',
    'equipo',
    MEMBERS,
    'Limpia el aparato al terminar',
    'Hola {{nombre}}, cuando termines de usar un aparato, pásale la toalla y déjalo listo para quien sigue. Gracias.',
  ),
  seed(
    'seed-convivencia',
    'convivencia',
    MEMBERS,
    'Entrenemos con respeto',
    'Hola {{nombre}}, queremos que todos entrenen a gusto. Te pedimos tratar con respeto a los demás socios y al personal. Gracias.',
  ),
  seed(
    'seed-tiempo-de-uso',
    'convivencia',
    MEMBERS,
    'Comparte los aparatos en hora pico',
    'Hola {{nombre}}, en hora pico hay un tiempo límite por aparato. Si alguien está esperando, túrnense entre series. Gracias.',
  ),
  seed(
    'seed-pasa-a-recepcion',
    'recepcion',
    MEMBERS,
    'Pasa a recepción',
    'Hola {{nombre}}, cuando tengas un momento pasa a recepción, por favor. Queremos comentarte algo. Gracias.',
  ),
  seed(
    'seed-objeto-olvidado',
    'recepcion',
    MEMBERS,
    'Encontramos algo que puede ser tuyo',
    'Hola {{nombre}}, encontramos un objeto olvidado que parece tuyo. Te lo guardamos en recepción para que pases por él. Gracias.',
  ),
  seed(
    'seed-mantenimiento',
    'operativo',
    MEMBERS,
    'Cerraremos por mantenimiento',
    'Hola {{nombre}}, el {{fecha}} cerraremos por mantenimiento de {{horaInicio}} a {{horaFin}} para atenderte mejor. Gracias.',
  ),
  seed(
    'seed-membresia-por-vencer',
    'recepcion',
    MEMBERS,
    'Tu membresía está por vencer',
    'Hola {{nombre}}, tu membresía está por vencer. Renuévala en recepción y sigue entrenando sin interrupciones. Gracias.',
  ),
  seed(
    'seed-membresia-vencida',
    'recepcion',
    MEMBERS,
    'Tu membresía ya venció',
    'Hola {{nombre}}, tu membresía ya venció y nos encantaría verte de vuelta. Pasa a recepción a renovarla. Gracias.',
  ),
  seed(
    'seed-cumpleanos',
    'convivencia',
    MEMBERS,
    '¡Feliz cumpleaños!',
    'Hola {{nombre}}, todo el equipo te desea un muy feliz cumpleaños. ¡Que la pases increíble! Gracias por entrenar con nosotros.',
  ),
  seed(
    'seed-staff-recoger-equipo',
    'equipo',
    ['trainer'],
    'Hay equipo fuera de su lugar',
    'Hola {{nombre}}, quedó equipo suelto en tu área. ¿Nos ayudas a acomodarlo en cuanto puedas? Gracias.',
  ),
  seed(
    'seed-staff-apoyo-en-piso',
    'convivencia',
    ['trainer'],
    'Necesitamos apoyo en piso',
    'Hola {{nombre}}, date una vuelta por el piso y apoya con la técnica a quien lo necesite, por favor. Gracias.',
  ),
  seed(
    'seed-staff-limpiar-area',
    'operativo',
    ['limpieza'],
    'Un área necesita limpieza',
    'Hola {{nombre}}, hay un área que necesita limpieza. Pasa a recepción y te decimos cuál es. Gracias.',
  ),
  seed(
    'seed-staff-revisar-banos',
    'operativo',
    ['limpieza'],
    'Revisa los baños',
    'Hola {{nombre}}, ¿puedes revisar los baños y reponer el papel y el jabón que hagan falta? Gracias.',
  ),
  seed(
    'seed-staff-cubrir-recepcion',
    'recepcion',
    ['receptionist'],
    'Te necesitamos en recepción',
    'Hola {{nombre}}, hay socios esperando. ¿Puedes venir a cubrir recepción? Gracias.',
  ),
  seed(
    'seed-staff-junta',
    'operativo',
    ['trainer', 'receptionist', 'limpieza'],
    'Junta de equipo',
    'Hola {{nombre}}, el {{fecha}} tendremos una junta breve de {{horaInicio}} a {{horaFin}} con todo el equipo. Te esperamos. Gracias.',
  ),
];
