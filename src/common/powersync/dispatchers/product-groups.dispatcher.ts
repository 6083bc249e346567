/** Product categories and groups of variants. */
import { productCategories, productVariantGroups } from '@main/powersync/tables/products.tables';
import { createRestDispatcher } from '../base.dispatcher';

/**
 * Categories and variant groups are separate tables with separate routes, so a change of one never
 * carries the other.
 */
export default [
  createRestDispatcher(productCategories, '/product-categories'),
  createRestDispatcher(productVariantGroups, '/product-variant-groups'),
];
