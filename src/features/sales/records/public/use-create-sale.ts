/** Records a sale and invalidates the queries that it changes. */
import { useLocalWrite } from '@/common/replica/use-local-write';
import { invalidateSalesAfterChange } from '../sales-queries';
import { salesLocalWriter } from './sales-local-writer';

const isAboutAppointments = ({ queryKey: [entity] }: { queryKey: readonly unknown[] }) =>
  String(entity).toLowerCase().includes('appointment');

export const useCreateSale = () =>
  useLocalWrite({
    write: salesLocalWriter.create,
    invalidate(cache, { items }) {
      invalidateSalesAfterChange(cache);
      if (items.some(({ itemType }) => itemType === 'APPOINTMENT'))
        void cache.invalidateQueries({ predicate: isAboutAppointments });
    },
  });
