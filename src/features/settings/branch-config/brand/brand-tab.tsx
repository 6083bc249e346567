/** The logo of the whole gym, for its e-mails and reports. */
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { MEGABYTE } from '@/common/files/file-checks';
import { Note, SettingsCard, WithNotes } from '@/features/settings/layout/public/settings-cards';
import { RefreshButton } from '@/features/settings/layout/public/settings-page';
import { type LogoKind, LogoPicker } from '@/features/settings/ticket-branding/public/logo-picker';
import {
  useDeleteGymLogo,
  useGymBranding,
  useUploadGymLogo,
} from '@/features/settings/ticket-branding/public/use-branding';
import { ConfigTab } from '../config-tab';

/**
 * What sets the gym's logo apart in the shared picker: accepted types, texts and its own grounds
 * for refusal.
 */
const GYM_LOGO: LogoKind = {
  name: 'Logo del gimnasio',
  accept: 'image/png,image/jpeg,image/jpg,image/gif,image/webp',
  hint: 'PNG o JPG - Máximo 5MB (SVG no soportado)',
  // Returns the text to show the user, or null when the file may be uploaded. The SVG test runs
  // first, so an SVG of 6 MB is refused for its format and not for its size.
  refusalOf({ type, name, size }) {
    // Either sign is enough: a file named logo.SVG is refused even when its type says image/png.
    if (type === 'image/svg+xml' || /\.svg$/i.test(name))
      return 'Los archivos SVG no son compatibles con Gmail. Por favor, usa PNG o JPG.';
    // The limit itself passes: 5 MB is accepted, 5 MB and one byte is not.
    return size > 5 * MEGABYTE ? 'La imagen debe ser menor a 5MB' : null;
  },
  saved: 'Logo del gimnasio guardado exitosamente',
  deleted: 'Logo del gimnasio eliminado exitosamente',
};

/**
 * Built once outside the component, since nothing in it depends on the gym or on the viewer.
 */
const NOTES = (
  <>
    <Note title="Logo Compartido">
      Este logo se comparte entre todas las sucursales de tu gimnasio. Se utiliza en correos electrónicos, reportes y
      otros materiales de marca.
    </Note>
    <Note
      title="Recomendaciones"
      points={[
        'Fondo transparente (PNG)',
        'Resolución 400x200px o mayor',
        'Formato horizontal preferido',
        'Alta calidad para mejor visualización',
      ]}
    />
    <Note
      title="Dónde se usa"
      points={['Correos automáticos', 'Reportes PDF', 'Contratos de membresía', 'Recibos digitales']}
    />
  </>
);

/**
 * One branding query serves the card's loading state, the refresh button and the picker, so all
 * three speak of the same stored logo.
 */
export function BrandTab({ gymId }: { gymId: string }) {
  const branding = useGymBranding(gymId);
  // Saving has a permission of its own, apart from the one that opens the page: a viewer without
  // it still sees the logo but gets a picker that may not edit.
  const { hasAccess } = usePermissionGuard({ access: 'settings.branch_config.save' });
  const upload = useUploadGymLogo();
  const deletion = useDeleteGymLogo();
  // The picker receives the promises of upload and deletion, so it can wait for their outcome. The
  // gym's id is added here, which leaves the picker with just the file or the branding id.
  return (
    <ConfigTab title="Identidad de Marca" intro="Configura el logo que aparecerá en emails, reportes y documentos.">
      <WithNotes notes={NOTES}>
        <SettingsCard
          title="Logo del Gimnasio"
          actions={
            <RefreshButton label="Actualizar el logo" isLoading={branding.isLoading} onRefresh={branding.refetch} />
          }
          stored={{ read: branding, what: 'el logo' }}
        >
          <LogoPicker
            kind={GYM_LOGO}
            stored={branding.data}
            mayEdit={hasAccess}
            onUpload={(file) => upload.mutateAsync({ gymId, file })}
            onDelete={(brandingId) => deletion.mutateAsync({ brandingId, gymId })}
          />
        </SettingsCard>
      </WithNotes>
    </ConfigTab>
  );
}
