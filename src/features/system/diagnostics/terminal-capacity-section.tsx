/** How full each active terminal of this computer is. Nothing shows without one. */
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { TerminalCapacityBar } from '@/features/access-control/public/terminal-capacity-bar';
import { useAccessControlDevices } from '@/features/access-control/public/use-access-control-devices';
import { useTerminalRetention } from '@/features/access-control/public/use-terminal-retention';

/**
 * Narrows the device list to the active terminals and draws a capacity bar for each, with the
 * retention days going both into the description and into the bars. The device read decides what
 * appears: an error gives a notice with a retry, no active terminal gives nothing, and otherwise
 * the card is drawn.
 */
export function TerminalCapacitySection() {
  const { devices, read, loading, refetch } = useAccessControlDevices();
  const { dias } = useTerminalRetention();
  const active = devices.filter(({ isActive }) => isActive);
  // Comes before the test for an empty list, because a failed read that leaves no devices would
  // otherwise render nothing and hide the failure. It also wins over devices that are still at
  // hand.
  if (read.error)
    return (
      <Card>
        <FailedNotice
          what="los terminales"
          message={read.error.message}
          retry={() => void refetch()}
          retrying={loading}
        />
      </Card>
    );
  // Two devices that are both inactive end here just as an empty list does.
  if (active.length === 0) return null;
  return (
    <Card id="terminal-capacity-section">
      <CardHeader>
        <CardTitle>Capacidad de los terminales</CardTitle>
        <CardDescription>
          En cada terminal caben 1 500 personas. Cuando está por llenarse se saca primero a quien lleva más de {dias}{' '}
          días vencido.
        </CardDescription>
      </CardHeader>
      <CardContent>
        <ul className="divide-y divide-line">
          {active.map((device) => (
            <li key={device.id} className="grid grid-cols-[1fr_16rem] items-center gap-4 py-2.5 first:pt-0 last:pb-0">
              <span className="truncate font-medium">{device.name}</span>
              <TerminalCapacityBar device={device} diasDeRetencion={dias} />
            </li>
          ))}
        </ul>
      </CardContent>
    </Card>
  );
}
