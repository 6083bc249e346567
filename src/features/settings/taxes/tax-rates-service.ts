/** Creates and changes tax rates. Only the server does that: the row comes back with the sync. */
import { pathOf } from '@/common/rest/api-client';
import type { TaxRegime } from '@/common/rules/sales/tax-regime';
import { restCall, restDelete } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { taxRates } from '@main/powersync/tables/gym.tables';

export interface TaxRateBody {
  name: string;
  rate: number;
  factorType: TaxRegime['factor'];
  /** Absent for the whole gym. */
  branchId?: string;
  description?: string;
}

const client = createApiClient('/tax-rates');

export const taxRatesService = {
  create: (body: TaxRateBody) => restCall(client, 'post', '', { ...body, taxType: 'VAT' }, 'Failed to create tax rate'),
  update: (id: string, body: TaxRateBody) => restCall(client, 'put', pathOf(id), body, 'Failed to update tax rate'),
  delete: (id: string) => restDelete(client, taxRates, id, 'Failed to delete tax rate'),
  setDefault: (id: string) =>
    restCall(client, 'patch', pathOf(id, '/set-default'), {}, 'Failed to set default tax rate'),
};
