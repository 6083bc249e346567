/**
 * Deletes a group whose last variant left through the sheet. While new variants wait to be saved, the group waits too:
 * for the save, or for the sheet to close.
 */
import { useEffect, useRef } from 'react';
import { withTimeout } from '@/common/async/with-timeout';
import { toast } from '@/common/ui/feedback/toast';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { eliminarGrupoVacio } from '../../public/delete-emptied-group';
import { leerGrupoDeVariantes } from '../../public/variant-groups';
import { productVariantGroupsLocalService } from '../../public/variant-groups-local-service';

const CHECK_LIMIT_MS = 10_000;

/** Whether the sheet stays open, and if not, whether this sheet deleted the group or somebody else. */
export type ResultadoDeRevision = 'abierta' | 'borrado' | 'ya-no-existia';

interface CleanUpOptions {
  groupId: string | undefined;
  hasNewRows: boolean;
  onClose: () => void;
  /** Told before the group goes, so that its end isn't taken for somebody else's doing. */
  onDeleting: () => void;
}

export function useGroupCleanUp(options: CleanUpOptions) {
  const latest = useLatestRef(options);
  const isShown = useRef(true);
  const isSaving = useRef(false);
  const isPending = useRef(false);
  const isDeletedHere = useRef(false);
  const queue = useRef<Promise<unknown>>(Promise.resolve());

  async function deleteIfPending() {
    const { groupId } = latest.current;
    if (!isPending.current || isSaving.current || isShown.current || !groupId) return;
    isPending.current = false;
    await eliminarGrupoVacio(groupId);
  }

  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
      // Once the effects of this commit are over: in development React mounts again at once.
      queueMicrotask(() => void deleteIfPending());
    };
    // oxlint-disable-next-line react/exhaustive-deps -- reads refs only
  }, []);

  const close = () => {
    if (isShown.current) latest.current.onClose();
  };

  async function check(groupId: string, productId: string, isCurrent: () => boolean): Promise<ResultadoDeRevision> {
    const { grupo, variantes } = await leerGrupoDeVariantes(groupId);
    if (!isCurrent()) return 'abierta';
    if (!grupo) {
      if (!isDeletedHere.current)
        toast.warning('Este producto ya no existe', { description: 'Se eliminó mientras lo editabas.' });
      close();
      return isDeletedHere.current ? 'borrado' : 'ya-no-existia';
    }
    if (variantes.some(({ id }) => id !== productId)) return 'abierta';
    if (isSaving.current || (isShown.current && latest.current.hasNewRows)) {
      isPending.current = true;
      return 'abierta';
    }
    latest.current.onDeleting();
    const { success } = await productVariantGroupsLocalService.eliminarGrupo(groupId);
    isPending.current = false;
    isDeletedHere.current = success;
    if (!isCurrent()) return 'abierta';
    if (!success)
      toast.warning('El producto quedó sin sabores', {
        description: 'No se pudo eliminar el producto base; inténtalo de nuevo desde Inventario.',
      });
    close();
    return 'borrado';
  }

  return {
    isShown: () => isShown.current,
    /** The group waits to be deleted. */
    isPending: () => isPending.current,
    setPending(next: boolean) {
      isPending.current = next;
    },
    close,
    /** Before this sheet deletes the group itself. */
    tellDeleting: () => latest.current.onDeleting(),
    /** After a variant left. One check runs at a time, and a slow one gives up its say. */
    revisarGrupoVacio(productId: string): Promise<ResultadoDeRevision> {
      const { groupId } = latest.current;
      if (!groupId) return Promise.resolve('abierta');
      const answer = queue.current.then(() => {
        let isCurrent = true;
        return withTimeout(
          check(groupId, productId, () => isCurrent).catch((): ResultadoDeRevision => 'abierta'),
          CHECK_LIMIT_MS,
          (): ResultadoDeRevision => {
            isCurrent = false;
            return 'abierta';
          },
        );
      });
      queue.current = answer;
      return answer;
    },
    async whileSaving<T>(save: () => Promise<T>): Promise<T> {
      isSaving.current = true;
      try {
        return await save();
      } finally {
        isSaving.current = false;
        void deleteIfPending();
      }
    },
  };
}
