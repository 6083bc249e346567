/** "Más acciones": what can be done with many members at once. */
import { CalendarOff, CalendarPlus, Download, History, Megaphone, RefreshCw } from 'lucide-react';
import { lazy, Suspense } from 'react';
import { useAction } from '@/common/async/use-action';
import { PageMenu, type PageMenuEntry } from '@/common/page/page-menu';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { SELECTION_ACCESS, type SelectionMode } from './bulk-selection';
import { useRosterExport } from './use-roster-export';
import { validateTerminalSync } from './validate-terminal-sync';

/**
 * The dialog's code is fetched when it is first rendered, so the menu doesn't carry it. React's
 * lazy wants a module with a default export, which is why the named one is handed over under that
 * key.
 */
const ClosureDaysDialog = lazy(async () => ({
  default: (await import('@/features/members/adjustments/public/closure-days-dialog')).ClosureDaysDialog,
}));

/**
 * The two entries that work on chosen members only report a mode through onSelect; the page holds
 * it and passes it on to the table. The other entries act from here: they open a dialog, navigate
 * or start a job.
 */
export function MemberListMenu({ onSelect }: { onSelect: (mode: SelectionMode) => void }) {
  const navigate = useAppNavigate();
  // The dialog concerns no single record, so its subject is just true: set means open.
  const closure = useDialogFor<true>();
  const validation = useAction<void, void>(validateTerminalSync);
  const roster = useRosterExport();

  // The keys are the group headings. Each entry names the access it needs, and the two selection
  // entries take theirs from SELECTION_ACCESS.
  const groups: Record<string, PageMenuEntry[]> = {
    Avisos: [
      {
        access: SELECTION_ACCESS.aviso,
        label: 'Avisar a varios socios',
        detail: 'Elegir socios de la lista',
        Icon: Megaphone,
        onClick: () => onSelect('aviso'),
      },
    ],
    'Ajustes de vigencia': [
      {
        access: SELECTION_ACCESS.dias,
        label: 'Agregar días a varios socios',
        detail: 'Elegir socios de la lista',
        Icon: CalendarPlus,
        onClick: () => onSelect('dias'),
      },
      {
        access: 'members.closure_days',
        label: 'Días por cierre',
        detail: 'Compensar a todos tras un mantenimiento',
        Icon: CalendarOff,
        onClick: () => closure.show(true),
      },
      {
        access: 'members.adjustments',
        label: 'Días otorgados',
        detail: 'Historial y deshacer',
        Icon: History,
        onClick: () => navigate(ROUTES.MEMBERS.ADJUSTMENTS),
      },
    ],
    'Control de acceso': [
      {
        access: 'members.validate_sync',
        label: 'Validar sincronización',
        detail: 'Comprobar el estado del torniquete',
        Icon: RefreshCw,
        // The label is false while nothing runs and a text while the job is pending, here and in
        // the export entry.
        onClick: () => validation.mutate(),
        busyLabel: validation.isPending && 'Validando…',
      },
    ],
    Padrón: [
      {
        access: 'members.export',
        label: 'Exportar padrón',
        detail: 'Excel con todos los socios, reimportable',
        Icon: Download,
        onClick: () => roster.mutate(),
        busyLabel: roster.isPending && 'Exportando…',
      },
    ],
  };
  // Suspense encloses the dialog alone and has no fallback: while its code loads nothing stands in
  // its place, and the menu stays on screen.
  return (
    <>
      <PageMenu groups={groups} />
      <Suspense>{closure.subject && <ClosureDaysDialog {...closure.dialog} />}</Suspense>
    </>
  );
}
