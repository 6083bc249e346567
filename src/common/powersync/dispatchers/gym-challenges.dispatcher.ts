/** Challenges for members. */
import { gymChallenges } from '@main/powersync/tables/engagement.tables';
import { createRestDispatcher } from '../base.dispatcher';

/**
 * Challenges need no handling of their own beyond table and route.
 */
export default [createRestDispatcher(gymChallenges, '/gym-challenges')];
