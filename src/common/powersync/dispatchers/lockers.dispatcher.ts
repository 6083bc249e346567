/** Lockers and their rental prices. */
import { lockers } from '@main/powersync/tables/reception.tables';
import { createRestDispatcher } from '../base.dispatcher';

export default [
  createRestDispatcher(lockers, '/lockers', {
    extraBlacklistOnUpdate: ['status'],
    nullPassthroughKeysOnUpdate: [
      'daily_rental_price',
      'weekly_rental_price',
      'monthly_rental_price',
      'yearly_rental_price',
    ],
  }),
];
