/** Batches of products that expire. */
import { productBatches } from '@main/powersync/tables/products.tables';
import { createRestDispatcher } from '../base.dispatcher';

export default [createRestDispatcher(productBatches, '/product-batches')];
