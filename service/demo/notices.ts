import { announcementTemplates } from '@main/powersync/tables/engagement.tables';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';

const NOTICES = [
  ['Cierre por mantenimiento', 'El salón de ciclismo estará cerrado este sábado de 8:00 a 12:00.', 'operativo'],
  ['Guarda las pesas', 'Al terminar tu serie, regresa las mancuernas a su lugar. Gracias.', 'convivencia'],
  ['Usa toalla', 'Recuerda entrenar con toalla y limpiar los aparatos después de usarlos.', 'convivencia'],
  ['Tu membresía está por vencer', 'Renueva en recepción y conserva tu antigüedad.', 'recepcion'],
  ['Aparato fuera de servicio', 'La caminadora 3 está en reparación. Vuelve en unos días.', 'equipo'],
] as const;

export function addNotices(demo: DemoBuilder, { accounts }: Essentials): void {
  for (const [title, body, category] of NOTICES)
    demo.add(announcementTemplates, { title, body, category, created_by_user_id: accounts['gerencia@animo.example'] });
}
