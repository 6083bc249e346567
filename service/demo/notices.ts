/** The gym's own templates, and this week's notices: a few members have used up their quota. */
import { announcementTemplates } from '@main/powersync/tables/engagement.tables';
import { createDeliveriesTable, deliver } from '../books/announcements';
import { linkedUserIds } from '../books/app-links';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';

/**
 * Fills the gym's template list and delivers a few finished notices to a sample of the linked
 * members. The templates go straight into their table, while each notice is booked in the
 * manager's name at its own past moment. Recipients are read from the store once, so the app links
 * must be there before this runs; without them the templates are still added and nobody is
 * notified.
 */
const TEMPLATES = [
  {
    title: 'Salón de ciclismo cerrado',
    body: 'Hola {{nombre}}, el salón de ciclismo estará cerrado el {{fecha}}. Las demás clases siguen igual. Gracias.',
    category: 'operativo',
    target_role_keys: '["member","trainer"]',
  },
  {
    title: 'Entrena con toalla',
    body: 'Hola {{nombre}}, en {{gimnasio}} la toalla es obligatoria. Si la olvidaste, te prestamos una. Gracias.',
    category: 'convivencia',
    target_role_keys: '["member"]',
  },
  {
    title: 'Caminadora en reparación',
    body: 'Hola {{nombre}}, la caminadora 3 está en reparación. Vuelve en unos días. Gracias por tu paciencia.',
    category: 'equipo',
  },
  {
    title: 'Mueve tu auto, por favor',
    body: 'Hola {{nombre}}, tu auto está tapando una salida del estacionamiento. ¿Nos ayudas a moverlo? Gracias.',
  },
];

/**
 * Days ago, title and body, oldest first, so that the bookings are made in the order of their
 * dates.
 */
const SENT = [
  [6, 'Regresa las pesas a su lugar', 'Cuando termines, regresa las mancuernas y los discos a su lugar. Gracias.'],
  [3, 'Pasa a recepción', 'Cuando tengas un momento pasa a recepción, por favor. Gracias.'],
  [1, 'Encontramos algo que puede ser tuyo', 'Te lo guardamos en recepción para que pases por él. Gracias.'],
] as const;

/** One in so many of the linked members got all of `SENT`. */
const NOTIFIED_ONE_IN = 40;

export function addNotices(demo: DemoBuilder, { accounts }: Essentials): void {
  const manager = accounts['gerencia@animo.example']!;
  for (const [index, template] of TEMPLATES.entries()) {
    // The four templates date from 10, 35, 60 and 85 days ago.
    const created_at = demo.at(demo.daysAgo(10 + 25 * index), '12:00');
    demo.add(announcementTemplates, { ...template, created_at, created_by_user_id: manager });
  }

  createDeliveriesTable(demo.store);
  // Keeps positions 1, 41, 81 and so on: 100 linked members give three recipients, and a single
  // one gives none.
  const notified = [...linkedUserIds(demo.store, demo.gymId)].filter((_, index) => index % NOTIFIED_ONE_IN === 1);
  for (const [daysAgo, title, body] of SENT)
    demo.book(manager, demo.at(demo.daysAgo(daysAgo), '18:30'), (keeper) => {
      // Each recipient gets an announcement with an id of its own, not one shared by the group.
      for (const userId of notified)
        deliver(keeper, { announcementId: demo.newId(), scope: 'member', title, body }, [userId]);
    });
}
