import { useMutation, useQueryClient } from '@tanstack/react-query';
/** The charge's own write, and what it makes the screens read again. */
import { unwrapApiResponse } from '@main/bridge/envelope';
import type { SaleRequest } from './sale-request';
import { salesLocalWriter } from './sales-local-writer';
import { invalidateSalesAfterChange } from './sales-queries';

const isAboutAppointments = ({ queryKey: [entity] }: { queryKey: readonly unknown[] }) =>
  String(entity).toLowerCase().includes('appointment');

export function useCreateSale() {
  const cache = useQueryClient();
  return useMutation({
    mutationKey: ['sales', 'create'],
    mutationFn: async (request: SaleRequest) =>
      unwrapApiResponse(await salesLocalWriter.create(request), 'Failed to create sale').data,
    onSuccess(_, { items }) {
      invalidateSalesAfterChange(cache);
      if (items.some(({ itemType }) => itemType === 'APPOINTMENT'))
        void cache.invalidateQueries({ predicate: isAboutAppointments });
    },
  });
}
