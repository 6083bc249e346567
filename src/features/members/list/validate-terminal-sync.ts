/** Has the main process compare the terminals with the replica, and reports the outcome in one toast. */
import { countOf, formatCount } from '@/common/text/counts';
import { toast } from '@/common/ui/feedback/toast';
import type { ValidationSummary } from '@main/bridge/types/member-access.types';

/**
 * Gives every outcome the `id` of the loading toast, so that the outcome takes its place instead
 * of leaving it on screen. The branches run from most to least urgent and only the first that fits
 * is shown: with 2 members not found and 5 updated, the warning about the 2 appears and the 5 go
 * unmentioned.
 */
function report(summary: ValidationSummary, id: string): void {
  const { message, totalMembers, validated, notFoundInDevice, updated, errors } = summary;
  // A message ends the report here; the counts, and the errors too, are then not looked at.
  if (message) {
    toast.error(message, { id, duration: 8000 });
    return;
  }
  if (notFoundInDevice > 0)
    toast.warning(
      `${countOf(notFoundInDevice, 'socio no está', 'socios no están')} en el terminal, de ${formatCount(totalMembers)} revisados.`,
      {
        id,
        description:
          'Filtra la lista por «Sin Sincronizar» en la columna «Control de Acceso», y elige «Sincronizar Control Acceso» en el menú de cada uno.',
        duration: 12_000,
      },
    );
  else if (updated > 0)
    toast.success(
      `Validación completada: ${formatCount(updated)} miembro(s) actualizado(s) de ${formatCount(totalMembers)} revisado(s).`,
      {
        id,
        duration: 5000,
      },
    );
  else if (totalMembers > 0)
    toast.info(
      `Validación completada: Todos los ${formatCount(validated)} miembro(s) están correctamente sincronizados.`,
      { id },
    );
  else toast.info('No hay socios que revisar: ninguno está activo ni figura en el terminal.', { id });
  // Comes on top of the outcome above and carries no `id`, or it would overwrite it.
  if (errors > 0) {
    toast.warning(`Se encontraron ${errors} error(es) durante la validación.`);
    console.warn('[MemberListPage] Errores durante la validación:', errors);
  }
}

/** Never rejects. */
export async function validateTerminalSync(): Promise<void> {
  const id = toast.loading('Validando sincronización con el terminal…', {
    description: 'Comparando con el terminal a los socios activos y a quien figura en él.',
  });
  // A missing `window.api` throws here as well and ends in the catch, so the loading toast is
  // replaced in that case too.
  try {
    const answer = await window.api!.accessControl.validateMembersSync();
    if (!answer.success) {
      // The handler's own failure is technical and in English.
      const { code, message } = answer.error;
      // For 'VALIDATION_ERROR' the left side is false, and an empty message is falsy too; both
      // fall through to the general text.
      toast.error((code !== 'VALIDATION_ERROR' && message) || 'Error al validar sincronización', { id });
      return;
    }
    report(answer.data, id);
  } catch (error) {
    console.error('[MemberListPage] Error al validar sincronización:', error);
    toast.error('Error al validar sincronización de miembros', { id });
  }
}
