/** Why the quantities that the sheet compares with may be off. */
import { memo } from 'react';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { HOUR_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { Alert } from '@/common/ui/feedback/alert';
import { useBranchCount } from './count-candidates';

/**
 * Compared with a strict "greater than": at exactly 6 hours there is no warning yet.
 */
const STALE_HOURS = 6;

/**
 * Takes no props, so with memo it renders again for its own hooks and not whenever the parent
 * does.
 */
export const SheetNotices = memo(function SheetNotices() {
  const { initialized, connected, lastSyncedAt } = useSyncStatus();
  const branchCount = useBranchCount();
  // The age must grow while the sheet stays open, even if nothing else changes.
  const now = useClockTick(60_000);
  const syncedAt = leerMarcaDeTiempo(lastSyncedAt);
  // Without a known sync time the age counts as 0, which keeps the warning away. After 390 minutes
  // it is 6.5, past the limit, and is shown rounded as 7 h.
  const hours = syncedAt === null ? 0 : (now - syncedAt) / HOUR_MS;
  // The first two alerts exclude each other, as one needs the connection and the other its
  // absence. The one about branches can join either.
  return (
    <>
      {initialized && !connected && (
        <Alert kind="warning">
          <b>Sin conexión.</b> Tu conteo se guarda ahora y se envía solo en cuanto vuelva la red. El stock del sistema
          se corrige en ese momento, no antes: hasta entonces el inventario seguirá mostrando las cantidades anteriores.
        </Alert>
      )}
      {connected && hours > STALE_HOURS && (
        <Alert kind="warning">
          Este equipo no ha sincronizado desde hace <b>{Math.round(hours)} h.</b> Las cantidades del sistema pueden
          estar atrasadas y aparecerán diferencias que no son reales.
        </Alert>
      )}
      {branchCount > 1 && (
        <Alert title="Este gimnasio lleva el stock junto para todas sus sucursales.">
          Un conteo de una sola sucursal marcaría como faltante lo que está en la otra. Cuenta el producto de las dos, o
          registra aparte lo que no esté aquí antes de enviar.
        </Alert>
      )}
    </>
  );
});
