/** The logo at the top of the branch's tickets. */
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { MEGABYTE } from '@/common/files/file-checks';
import { Inset, Note, SettingsCard } from '@/features/settings/layout/public/settings-cards';
import { RefreshButton } from '@/features/settings/layout/public/settings-page';
import { type LogoKind, LogoPicker } from '@/features/settings/ticket-branding/public/logo-picker';
import {
  useDeleteTicketLogo,
  useTicketBranding,
  useUploadTicketLogo,
} from '@/features/settings/ticket-branding/public/use-branding';

/** What a ticket can show. */
const PRINTABLE = ['image/png', 'image/jpeg', 'image/gif'];

/**
 * `accept` becomes "image/png,image/jpeg,image/gif". It only filters the file dialog, and a
 * dropped file doesn't pass through that, so `refusalOf` has to check the type again.
 */
const TICKET_LOGO: LogoKind = {
  name: 'Logo del ticket',
  accept: PRINTABLE.join(),
  hint: 'PNG, JPG o GIF - Máximo 2MB',
  // Returns the text to show, or null for a file that may be uploaded. The type is checked first,
  // so a WebP of 5 MB is refused for its format and not for its size.
  refusalOf({ type, size }) {
    if (!PRINTABLE.includes(type))
      return 'El ticket sólo imprime imágenes PNG, JPG o GIF. Guárdala en uno de esos formatos.';
    // Exactly 2 MB is still accepted; one byte more is refused.
    return size > 2 * MEGABYTE ? 'La imagen debe ser menor a 2MB' : null;
  },
  saved: 'Logo guardado exitosamente',
  deleted: 'Logo eliminado exitosamente',
};

/**
 * Advice only: `refusalOf` checks neither proportions nor background.
 */
const ADVICE = [
  'Usa un logo cuadrado o con proporción 2:1',
  'Tamaño ideal: 200x100 píxeles',
  'Fondo transparente para mejor resultado',
  'Alto contraste para impresión térmica',
];

/**
 * An upload is addressed by gym and branch, so it needs no existing row, while a deletion names
 * the branding row by the id that the picker passes on. Both hand their promise back to the
 * picker.
 */
export function TicketLogoCard({ gymId, branchId }: { gymId: string; branchId: string }) {
  const branding = useTicketBranding(branchId);
  // Narrower than the right that opens the page: without it the picker still gets the stored logo
  // but may not edit it.
  const { hasAccess } = usePermissionGuard({ access: 'settings.printer_config.branding' });
  const upload = useUploadTicketLogo();
  const deletion = useDeleteTicketLogo();
  return (
    <SettingsCard
      title="Logo del Ticket"
      description="El logo aparecerá centrado en la parte superior del ticket"
      actions={<RefreshButton label="Actualizar el logo" isLoading={branding.isLoading} onRefresh={branding.refetch} />}
      stored={{ read: branding, what: 'el logo' }}
    >
      <LogoPicker
        kind={TICKET_LOGO}
        stored={branding.data}
        mayEdit={hasAccess}
        onUpload={(file) => upload.mutateAsync({ gymId, branchId, file })}
        onDelete={(brandingId) => deletion.mutateAsync({ brandingId, branchId })}
      />
      <Inset className="grid gap-3 xl:grid-cols-2">
        <Note title="Logo Compartido">
          El logo se sincroniza entre todos los terminales de la sucursal. Aparecerá en los tickets de todos los puntos
          de venta.
        </Note>
        <Note title="Recomendaciones:" points={ADVICE} />
      </Inset>
    </SettingsCard>
  );
}
