/** Creating, changing and removing plans from screens. */
import { useLocalWrite } from '@/common/replica/use-local-write';
import { okResult } from '@main/bridge/envelope';
import { type MembershipPlanInput, membershipsLocalWriter } from './memberships-local-writer';

export const useCreateMembership = () =>
  useLocalWrite({
    write: membershipsLocalWriter.create,
    failure: 'Error al crear la membresía',
  });

export const useUpdateMembership = () =>
  useLocalWrite({
    write: ({ id, data }: { id: string; data: Partial<MembershipPlanInput> }) =>
      membershipsLocalWriter.update(id, data),
    failure: 'Error al actualizar la membresía',
  });

export const useDeleteMembership = () =>
  useLocalWrite({
    async write(id: string) {
      const answer = await membershipsLocalWriter.delete(id);
      return answer.success ? okResult({ message: 'Membresía eliminada exitosamente' }) : answer;
    },
    failure: 'Error al eliminar la membresía',
  });
