/** Units of measure, common to all gyms. */
import { unitOfMeasures } from '@main/powersync/tables/products.tables';
import { createRestDispatcher } from '../base.dispatcher';

export default [createRestDispatcher(unitOfMeasures, '/unit-of-measures')];
