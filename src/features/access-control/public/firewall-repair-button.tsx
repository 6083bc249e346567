/** Repairs the Windows Firewall for the desk and says how it went. */
import { ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/common/ui/controls/button';
import { type FirewallRepair, useFirewallRepair } from '../network/use-firewall-repair';

export function FirewallRepairButton() {
  const { reparar, reparando } = useFirewallRepair();
  // Null until the first repair has ended, so no message shows before that. During a second run
  // the earlier outcome stays on screen until the new one replaces it. A failure is rendered with
  // the role 'alert', which screen readers announce at once, while 'status' waits its turn.
  const [result, setResult] = useState<FirewallRepair | null>(null);
  return (
    <div className="flex flex-col items-start gap-1.5">
      <Button
        variant="neutral"
        size="small"
        icon={<ShieldCheck aria-hidden />}
        isLoading={reparando}
        onClick={async () => setResult(await reparar())}
      >
        {reparando ? 'Reparando…' : 'Reparar firewall'}
      </Button>
      {result && (
        <p role={result.ok ? 'status' : 'alert'} className={result.ok ? 'text-sm text-success' : 'text-sm text-danger'}>
          {result.mensaje}
        </p>
      )}
    </div>
  );
}
