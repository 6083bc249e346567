/** Challenges for members. */
import { gymChallenges } from '@main/powersync/tables/engagement.tables';
import { crudRoutes } from '../../core/crud-routes';

export default [
  ...crudRoutes({
    path: '/gym-challenges',
    table: gymChallenges,
    rights: { create: 'challenges:create', update: 'challenges:update', delete: 'challenges:delete' },
    fields:
      'title description metric goal kind startsAt endsAt requiresValidation prizes status nuboChallengeId ' +
      'nuboDeliveryStatus',
  }),
];
