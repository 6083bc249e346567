/** The inventory's tab of units of measure. */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { TabSection } from '@/common/page/tab-section';
import { Button } from '@/common/ui/controls/button';
import { AddUnitDialog } from '@/features/inventory/units/public/add-unit-dialog';
import { UnitsTab } from '@/features/inventory/units/public/units-tab';

/**
 * Lists the units of measure and offers a button that opens the dialog for adding one. The button
 * is guarded by the create level of the system module, because the catalogue is common to all
 * gyms; the list stays outside that guard. One flag opens the dialog, and the dialog clears it
 * through its own change handler.
 */
export function UnitsSection() {
  const [isAdding, setAdding] = useState(false);
  return (
    <TabSection
      title="Unidades de Medida"
      description="Catálogo común a todos los gimnasios. Sólo el administrador de la plataforma lo modifica; si te falta una unidad, pídesela."
      buttons={
        <PermissionGuard module="system" permissionLevel="create">
          <Button icon={<Plus aria-hidden />} onClick={() => setAdding(true)}>
            Agregar Unidad
          </Button>
        </PermissionGuard>
      }
    >
      <UnitsTab />
      <AddUnitDialog open={isAdding} onOpenChange={setAdding} />
    </TabSection>
  );
}
