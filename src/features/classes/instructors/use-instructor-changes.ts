/** Changes of instructors from screens. A failure is thrown with its reason. */
import { refreshQueries } from '@/common/query-keys';
import { type LocalWriteOptions, useLocalWrite } from '@/common/replica/use-local-write';
import { instructorKeys } from '@/features/classes/templates/public/instructors';
import { type InstructorChanges, instructorsLocalService } from './instructors-local-service';

const common = {
  invalidate: (cache) => void refreshQueries(cache, instructorKeys.all),
} satisfies Partial<LocalWriteOptions<never, unknown>>;

export const useCreateInstructor = () =>
  useLocalWrite({
    ...common,
    write: instructorsLocalService.create,
    failure: 'Error al crear instructor en replica local.',
  });

export const useUpdateInstructor = () =>
  useLocalWrite({
    ...common,
    write: ({ id, data }: { id: string; data: InstructorChanges }) => instructorsLocalService.update(id, data),
    failure: 'Error al actualizar instructor.',
  });

export const useDeleteInstructor = () =>
  useLocalWrite({
    ...common,
    write: instructorsLocalService.delete,
    failure: 'Error al eliminar instructor.',
  });
