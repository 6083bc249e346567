/** The tab of the suppliers, with the ways to add one. */
import { BookUser, Plus } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { TabSection } from '@/common/page/tab-section';
import { Button } from '@/common/ui/controls/button';
import {
  AddSupplierDialog,
  FUENTE_DE_PROVEEDORES,
  SuppliersTab,
} from '@/features/inventory/suppliers/public/suppliers-tab';
import { DirectoryDialog } from '@/features/people/provider-access/public/directory-dialog';

/**
 * Shows the suppliers under a heading, with one button that opens the directory and another that
 * opens the form for a new supplier. A single state value names the open dialog, so the two can't
 * be open together. The buttons need the permission to create suppliers; the list and the dialogs
 * are outside that guard.
 */
export function SuppliersSection() {
  const [opened, setOpened] = useState<'form' | 'directory' | null>(null);
  // Gives one dialog its props: while the state is 'form', dialog('form') is open and
  // dialog('directory') is closed.
  const dialog = (name: typeof opened) => ({
    open: opened === name,
    // Closing sets null, whichever dialog asks for it.
    onOpenChange: (open: boolean) => setOpened(open ? name : null),
  });
  return (
    <TabSection
      title="Proveedores"
      description="Gestiona los proveedores de tus productos."
      buttons={
        <PermissionGuard access="resources.inventory.suppliers.create">
          <Button variant="neutral" icon={<BookUser aria-hidden />} onClick={() => setOpened('directory')}>
            Agregar del directorio
          </Button>
          <Button icon={<Plus aria-hidden />} onClick={() => setOpened('form')}>
            Agregar Proveedor
          </Button>
        </PermissionGuard>
      }
    >
      <SuppliersTab />
      <DirectoryDialog {...dialog('directory')} tipo="productos" fuente={FUENTE_DE_PROVEEDORES} />
      <AddSupplierDialog {...dialog('form')} />
    </TabSection>
  );
}
