/** Changes of instructors from screens. A failure is thrown with its reason. */
import { useLocalWrite } from '@/common/replica/use-local-write';
import { type InstructorChanges, instructorsLocalService } from './instructors-local-service';

/**
 * The service function is handed over detached from its object, so it must not rely on `this`
 * being the service; the same holds for the delete below.
 */
export const useCreateInstructor = () =>
  useLocalWrite({
    write: instructorsLocalService.create,
    failure: 'Error al crear instructor en replica local.',
  });

export const useUpdateInstructor = () =>
  useLocalWrite({
    // A write is called here with one argument, so id and changes travel in one object and are
    // unpacked for the service.
    write: ({ id, data }: { id: string; data: InstructorChanges }) => instructorsLocalService.update(id, data),
    failure: 'Error al actualizar instructor.',
  });

export const useDeleteInstructor = () =>
  useLocalWrite({
    write: instructorsLocalService.delete,
    failure: 'Error al eliminar instructor.',
  });
