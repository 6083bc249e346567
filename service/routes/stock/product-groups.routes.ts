/** Product categories and groups of variants. */
import { productCategories, productVariantGroups } from '@main/powersync/tables/products.tables';
import { crudRoutes } from '../../core/crud-routes';

export default [
  ...crudRoutes({
    path: '/product-categories',
    table: productCategories,
    fields: 'name description iconUrl color colorDark isActive isDiscountable',
  }),
  ...crudRoutes({ path: '/product-variant-groups', table: productVariantGroups, fields: 'name optionName' }),
];
