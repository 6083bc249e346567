/** The VAT of every branch and of the gym; the card edits one of them at a time. */
import { useRef, useState } from 'react';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { GYM_REGIME_KEY, regimeForBranch } from '@/common/rules/sales/tax-regime';
import { Alert } from '@/common/ui/feedback/alert';
import { EmptyNotice, FailedNotice } from '@/common/ui/feedback/data-view';
import { useBranchesQuery } from '@/features/settings/branches/public/branches';
import { SettingsCard } from '@/features/settings/layout/public/settings-cards';
import { useBranchRegimes } from '@/features/settings/taxes/public/use-tax-regime';
import { ConfigTab } from '../config-tab';
import { BranchTaxCard } from './branch-tax-card';
import { CustomTaxProductsCard } from './custom-tax-products-card';
import { RegimesTable } from './regimes-table';
import { useTaxSave } from './use-tax-save';

/**
 * One key, a branch's id or the gym's, links the table to the card: it picks the regime shown, the
 * progress of its save and the target of a new one.
 */
export function BranchTaxesTab({ gymId, branchId }: { gymId: string; branchId: string }) {
  const regimes = useBranchRegimes();
  const branches = useBranchesQuery(gymId);
  // An unknown sync status counts as not synced, so the card starts blocked instead of presenting
  // a default as fact.
  const { hasSynced = false, connected } = useSyncStatus();
  const save = useTaxSave(regimes);
  // Starts on the branch this terminal belongs to; the table's buttons change it.
  const [key, setKey] = useState(branchId);
  // The wrapper has a tabIndex of -1, so code can focus it while the Tab key passes it by.
  const card = useRef<HTMLDivElement>(null);

  const regime = regimeForBranch(regimes, key);
  const isGym = key === GYM_REGIME_KEY;
  // Undefined while the branches load or if the id isn't among them; the card then says "esta
  // sucursal".
  const name = isGym ? 'todo el gimnasio' : branches.data.find(({ id }) => id === key)?.name;
  // Loading is checked before the connection, so a terminal that is offline and has never synced
  // says that it is still syncing. The missing connection is named only once the regime is known.
  const isLoading = !hasSynced || regime.origen === 'cargando';

  // The focus goes to the wrapper, which stays mounted when the key changes, so it isn't lost with
  // the card's contents.
  function select(next: string) {
    setKey(next);
    // The card may have scrolled out of sight, and the keyboard goes on from there.
    card.current?.focus();
  }

  return (
    <ConfigTab
      title="Impuestos"
      intro="El impuesto que cobra cada sucursal. Aplica igual en todas sus cajas y no cambia el precio que paga el socio."
    >
      {gymId ? (
        <div ref={card} tabIndex={-1} className="outline-none">
          <BranchTaxCard
            branchId={key}
            branchName={name ?? 'esta sucursal'}
            esSucursalPropia={key === branchId}
            regimen={regime}
            regimenGimnasio={isGym ? null : regimeForBranch(regimes, GYM_REGIME_KEY)}
            bloqueo={isLoading ? 'cargando' : connected ? null : 'sin-conexion'}
            {...save.stateOf(key)}
            onGuardar={(chosen) => save.start(key, chosen)}
          />
        </div>
      ) : (
        <Alert kind="warning">
          Esta sesión no tiene un gimnasio asociado, así que no se puede leer ni cambiar el impuesto. Vuelve a iniciar
          sesión.
        </Alert>
      )}
      <SettingsCard flush title="Todas tus sucursales">
        {branches.error ? (
          <FailedNotice what="las sucursales" message={branches.error.message} retry={branches.refetch} />
        ) : branches.data.length > 0 ? (
          <RegimesTable
            branches={branches.data}
            regimes={regimes}
            hasSynced={hasSynced}
            ownBranchId={branchId}
            selectedKey={key}
            onSelect={select}
          />
        ) : (
          <EmptyNotice title={branches.isLoading ? 'Cargando…' : 'Todavía no hay sucursales dadas de alta.'} />
        )}
      </SettingsCard>
      <CustomTaxProductsCard gymId={gymId} />
    </ConfigTab>
  );
}
