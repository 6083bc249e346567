/** Challenges for members and their prizes. */
import { action, area, section } from '../define-node';

/**
 * Lists the permission nodes for challenges, from the area down to the actions on one challenge's
 * winners. The dotted ids carry the nesting: `challenges.detail.redeem` belongs under
 * `challenges.detail`, whose own pair is only `challenges:read`. Marking a prize as handed over
 * takes `challenges:update`, while voiding one takes `challenges:admin`, so the two can be granted
 * to different people. Each action's help text repeats its pair and endpoint by hand, so a changed
 * pair array needs the same change in its text.
 */
export const challenges = [
  area('challenges', 'Retos', ['challenges:read'], { route: '/challenges' }),
  action('challenges.create', 'Nuevo reto', ['challenges:create'], {
    help: 'Prepara un reto nuevo, en borrador. Funciona sin internet (sube con POST /gym-challenges) y pide challenges:create.',
  }),
  action('challenges.edit', 'Editar, publicar o cancelar un reto', ['challenges:update'], {
    help: 'Cambia un reto, lo publica en la app o lo cancela. Funciona sin internet (sube con PATCH /gym-challenges/:id) y pide challenges:update.',
  }),
  action('challenges.delete', 'Eliminar reto', ['challenges:delete'], {
    help: 'Elimina un reto. Funciona sin internet (sube con DELETE /gym-challenges/:id) y pide challenges:delete.',
  }),
  section('challenges.detail', 'Detalle del reto', ['challenges:read'], { route: '/challenges/:id' }),
  action('challenges.detail.sync', 'Actualizar ganadores desde Nubo', ['challenges:update'], {
    help: 'Trae de la app a quienes ganaron. Necesita internet (POST /gym-challenges/:id/sync-winners) y pide challenges:update.',
  }),
  action('challenges.detail.redeem', 'Marcar premio entregado', ['challenges:update'], {
    help: 'Anota que el ganador ya recibió su premio. Funciona sin internet (sube con POST /gym-challenges/winners/:id/redeem) y pide challenges:update.',
  }),
  action('challenges.detail.void', 'Anular un premio', ['challenges:admin'], {
    help: 'Anula un premio, con su motivo. Necesita internet (POST /gym-challenges/winners/:id/void) y pide challenges:admin.',
  }),
];
