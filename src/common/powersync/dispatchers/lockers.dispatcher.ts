/** Lockers and their rental prices. */
import { lockers } from '@main/powersync/tables/reception.tables';
import { createRestDispatcher } from '../base.dispatcher';

export default [createRestDispatcher(lockers, '/lockers')];
