/** One line for each network adapter of this computer. */
import { RotateCcw } from 'lucide-react';
import type { ReactNode } from 'react';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import type { DisconnectedNic, HostNic } from '@main/bridge/types/terminal-network.types';

/**
 * What both kinds of card hand to the shared line, which knows nothing of adapters and only lays
 * out finished text and nodes.
 */
interface NicLineProps {
  alias: string;
  /**
   * Ready to show: each card composes it, since a connected adapter has a prefix length and a
   * disconnected one may have a mask.
   */
  addressing: string;
  badges: ReactNode;
  broken?: boolean;
  /** At its end. */
  children: ReactNode;
}

/**
 * The alias is also the accessible name of the list item, so an adapter can be found by name among
 * the others. `broken` changes only colours here; the badge that says it in words comes from the
 * card.
 */
const NicLine = ({ alias, addressing, badges, broken, children }: NicLineProps) => (
  <li
    aria-label={alias}
    className={mergeClassNames(
      'flex items-center justify-between gap-4 rounded-control border border-line px-3 py-2',
      broken && 'border-warning/40 bg-warning-soft',
    )}
  >
    <div className="min-w-0">
      <p className="flex flex-wrap items-center gap-1.5">
        <span className="mr-1 font-medium">{alias}</span>
        {badges}
      </p>
      <p className={mergeClassNames('text-sm tabular-nums', broken ? 'text-main/85' : 'text-secondary')}>
        {addressing}
      </p>
    </div>
    {children}
  </li>
);

interface NicCardProps {
  nic: HostNic;
  /** It has a link, but only the address that Windows made up. */
  broken?: boolean;
  /**
   * The panel sets it for the one adapter being restored, and `disabled` is true for that adapter
   * too.
   */
  busy: boolean;
  /** Another adapter is being changed. */
  disabled: boolean;
  /**
   * A request, not a guarantee: a virtual adapter gets no button even when this is true.
   */
  showRestore: boolean;
  onRestore: (alias: string) => void;
}

export const NicCard = ({ nic, broken, busy, disabled, showRestore, onRestore }: NicCardProps) => (
  <NicLine
    alias={nic.interfaceAlias}
    broken={broken}
    addressing={`${nic.ipAddress}/${nic.prefixLength}${nic.gateway ? ` · puerta de enlace ${nic.gateway}` : ''}`}
    badges={
      <>
        {broken && <Badge color="orange">Sin dirección válida</Badge>}
        {nic.hasDefaultGateway && <Badge color="blue">Internet</Badge>}
        {nic.dhcpEnabled !== null && <Badge>{nic.dhcpEnabled ? 'IP automática' : 'IP fija'}</Badge>}
        {nic.isVirtual && <Badge>Virtual</Badge>}
      </>
    }
  >
    {showRestore && !nic.isVirtual && (
      <Button
        variant="neutral"
        size="small"
        icon={<RotateCcw aria-hidden />}
        isLoading={busy}
        disabled={disabled}
        onClick={() => onRestore(nic.interfaceAlias)}
      >
        Restaurar
      </Button>
    )}
  </NicLine>
);

/**
 * It takes no restore callback and puts advice where the button would be. The address is worded as
 * configured, not as in use, because without a link the adapter only keeps it. The mask is added
 * only when it is known.
 */
export const DisconnectedNicCard = ({ nic }: { nic: DisconnectedNic }) => (
  <NicLine
    alias={nic.interfaceAlias}
    addressing={`Configurada con ${nic.ipAddress}${nic.subnetMask ? ` / ${nic.subnetMask}` : ''} — sin enlace`}
    badges={
      <>
        <Badge color="orange">Sin cable</Badge>
        {nic.dhcpEnabled === false && <Badge>IP fija</Badge>}
      </>
    }
  >
    <p className="max-w-72 text-right text-sm text-secondary">
      Revisa el cable y que el equipo del otro extremo esté encendido. Su configuración se conserva.
    </p>
  </NicLine>
);
