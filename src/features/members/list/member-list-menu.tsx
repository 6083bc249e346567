/** "Más acciones": what can be done with many members at once. */
import { useQueryClient } from '@tanstack/react-query';
import {
  CalendarOff,
  CalendarPlus,
  ChevronDown,
  Download,
  History,
  LoaderCircle,
  type LucideIcon,
  Megaphone,
  RefreshCw,
} from 'lucide-react';
import { Fragment, lazy, Suspense } from 'react';
import { useShallow } from 'zustand/react/shallow';
import type { AccessKey } from '@/common/access/access-tree';
import { canAccessNode } from '@/common/access/session-access';
import { useAction } from '@/common/async/use-action';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { useAuthStore } from '@/common/session/session';
import { Button } from '@/common/ui/controls/button';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@/common/ui/overlays/dropdown-menu';
import { SELECTION_ACCESS, type SelectionMode } from './bulk-selection';
import { useRosterExport } from './use-roster-export';
import { validateTerminalSync } from './validate-terminal-sync';

const ClosureDaysDialog = lazy(async () => ({
  default: (await import('@/features/members/adjustments/public/closure-days-dialog')).ClosureDaysDialog,
}));

interface MenuEntry {
  access: AccessKey;
  label: string;
  detail: string;
  Icon: LucideIcon;
  onClick: () => void;
  /** In place of the label while the entry's work runs. */
  busyLabel?: string | false;
}

export function MemberListMenu({ onSelect }: { onSelect: (mode: SelectionMode) => void }) {
  const navigate = useAppNavigate();
  const cache = useQueryClient();
  const closure = useDialogFor<true>();
  const validation = useAction<void, void>(() => validateTerminalSync(cache));
  const roster = useRosterExport();

  const groups: Record<string, MenuEntry[]> = {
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
  return (
    <>
      <AllowedEntries groups={groups} />
      <Suspense>{closure.subject && <ClosureDaysDialog {...closure.dialog} />}</Suspense>
    </>
  );
}

function AllowedEntries({ groups }: { groups: Record<string, MenuEntry[]> }) {
  const keys = Object.values(groups).flatMap((entries) => entries.map(({ access }) => access));
  const held = useAuthStore(useShallow((state) => keys.filter((key) => canAccessNode(state, key))));
  const offered = Object.entries(groups)
    .map(([heading, entries]) => ({ heading, entries: entries.filter(({ access }) => held.includes(access)) }))
    .filter(({ entries }) => entries.length > 0);
  if (offered.length === 0) return null;
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button variant="neutral" className="gap-2" />}>
        Más acciones
        <ChevronDown aria-hidden />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        {offered.map(({ heading, entries }, index) => (
          <Fragment key={heading}>
            {index > 0 && <DropdownMenuSeparator />}
            <DropdownMenuGroup aria-label={heading}>
              <DropdownMenuLabel>{heading}</DropdownMenuLabel>
              {entries.map(({ access, label, detail, Icon, onClick, busyLabel }) => (
                <DropdownMenuItem key={access} disabled={Boolean(busyLabel)} onClick={onClick} className="gap-3">
                  {busyLabel ? <LoaderCircle aria-hidden className="animate-spin" /> : <Icon aria-hidden />}
                  <span>
                    {busyLabel || label}
                    <span className="block text-xs text-secondary">{detail}</span>
                  </span>
                </DropdownMenuItem>
              ))}
            </DropdownMenuGroup>
          </Fragment>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
