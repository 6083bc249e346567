/** Saves the roster as a spreadsheet and says how it went. */
import { messageForUser } from '@/common/async/action-error';
import { useAction } from '@/common/async/use-action';
import { countOf } from '@/common/text/counts';
import { toast } from '@/common/ui/feedback/toast';

/**
 * The export module is imported on the call, so it is loaded when somebody first exports and not
 * with the list.
 */
const exportRoster = async (_: void) => (await import('@/features/members/roster/public/export-roster')).exportRoster();

export const useRosterExport = () =>
  useAction(exportRoster, {
    // The count goes in the title and `archivo` below it.
    onSuccess: ({ socios, archivo }) =>
      toast.success(`Padrón exportado: ${countOf(socios, 'socio', 'socios')}`, { description: archivo }),
    // 'Vuelve a intentarlo.' is handed over as the fallback text for the error.
    onError: (error) =>
      toast.error('No se pudo exportar el padrón', { description: messageForUser(error, 'Vuelve a intentarlo.') }),
  });
