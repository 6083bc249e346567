/** A terminal's state in the list, and under it what else is wrong with its connection. */
import { LoaderCircle } from 'lucide-react';
import { createElement } from 'react';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { MINUTE_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { Badge } from '@/common/ui/display/badge';
import { Status } from '@/common/ui/display/status';
import { Explained } from '@/common/ui/overlays/explained';
import type { TerminalPresence } from '@main/bridge/types/terminal-status.types';
import { flappingBadge, presenceBadge } from '../status/presence-badges';
import { sinceTimeText } from '../status/terminal-guide';
import { terminalStateIcon } from '../status/terminal-state-icon';
import { textoDelCambioDeCamino, topologyChangeTitle } from '../status/usb-path-texts';
import type { SecondaryBadge } from './connection-guidance';

/**
 * A last connection four minutes ago still reads Online; one of exactly five minutes, or six,
 * reads Offline.
 */
const RECENT_MS = 5 * MINUTE_MS;

interface DeviceStatusBadgeProps {
  presence: TerminalPresence | undefined;
  /**
   * Consulted only while there is no presence for the terminal.
   */
  lastConnectedAt: string | null;
  isTesting: boolean;
}

/**
 * Three sources in falling order: a connection test that is running, then the presence, then the
 * time of the last connection. The last is a guess from age alone, so it must not override a
 * presence.
 */
export function DeviceStatusBadge({ presence, lastConnectedAt, isTesting }: DeviceStatusBadgeProps) {
  // Read before the early returns, as hooks must run in the same order on every render. The tick
  // also lets Online turn into Offline as time passes, without new data.
  const now = useClockTick();
  if (isTesting)
    return (
      <Badge>
        <LoaderCircle aria-hidden className="animate-spin" />
        Probando...
      </Badge>
    );

  if (presence) {
    const { label, color, remedy } = presenceBadge(presence);
    const icon = createElement(terminalStateIcon(presence.state), { 'aria-hidden': true });
    // Names the adapter only when its link is down; in other states, or without an alias, the
    // remedy is shown as it is.
    const adapter = presence.state === 'LINK_DOWN' && presence.linkNicAlias;
    return (
      <Explained text={adapter ? `${remedy} (tarjeta ${adapter})` : remedy}>
        {color === 'green' ? (
          <span className="inline-flex items-center gap-1.5 text-xs text-secondary [&_svg]:size-3.5 [&_svg]:text-success">
            {icon}
            {label}
          </span>
        ) : (
          <Badge color={color} outline={color === 'default'}>
            {icon}
            {label}
          </Badge>
        )}
      </Explained>
    );
  }

  if (!lastConnectedAt) return <Badge>Sin conectar</Badge>;
  // An unreadable time counts as 0, that is 1970, and so ends up as Offline.
  const isRecent = (leerMarcaDeTiempo(lastConnectedAt) ?? 0) > now - RECENT_MS;
  return isRecent ? <Status>Online</Status> : <Badge>Offline</Badge>;
}

/**
 * Turns the badge's kind into its words. Without a `remedy`, as for 'out-of-subnet', there is a
 * label and no further explanation.
 */
function textsOf(badge: SecondaryBadge, presence: TerminalPresence | undefined): { label: string; remedy?: string } {
  switch (badge.kind) {
    case 'flapping':
      // The fallback label serves when `flappingBadge` has nothing to give for this presence.
      return flappingBadge(presence) ?? { label: 'Enlace intermitente' };
    case 'events-silent':
      return {
        label: 'Sin eventos',
        remedy: `No llega ningún aviso del terminal desde ${sinceTimeText(badge.since)}: las entradas no aparecen en pantalla. Reinicia el terminal o revisa el Firewall de Windows.`,
      };
    case 'usb-path-changed': {
      // A flapping or silent terminal has another badge, so one that answers here is healthy.
      const responde = presence?.state === 'ONLINE';
      return {
        label: topologyChangeTitle(badge.change),
        remedy: textoDelCambioDeCamino(badge.change, { responde, sano: responde }),
      };
    }
    case 'unplugged':
      return {
        label: 'Cable desconectado',
        remedy: `${badge.alias} está configurada para esta red pero no tiene cable`,
      };
    case 'out-of-subnet':
      return { label: 'Fuera de subred' };
  }
}

/**
 * Stands below the main state and doesn't replace it: a terminal can be online and still have,
 * say, a changed USB path. The presence is needed because some texts depend on it as well as on
 * the badge.
 */
export function ConnectionBadge({
  badge,
  presence,
}: {
  badge: SecondaryBadge;
  presence: TerminalPresence | undefined;
}) {
  const { label, remedy } = textsOf(badge, presence);
  return (
    <Explained text={remedy}>
      <Badge color="orange" outline>
        {label}
      </Badge>
    </Explained>
  );
}
