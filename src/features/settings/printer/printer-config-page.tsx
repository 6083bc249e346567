/** The logo and the footer that every computer of the session's branch prints on its tickets. */
import { useBranchName } from '@/common/gym-identity';
import { ROUTES } from '@/common/routing/routes';
import { useGymContext } from '@/common/session/use-gym-context';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { CardPair, ComparisonHelp, WORKSTATION_SCOPE } from '@/features/settings/layout/public/settings-cards';
import { SettingsGuard, SettingsPage } from '@/features/settings/layout/public/settings-page';
import { useTicketBranding } from '@/features/settings/ticket-branding/public/use-branding';
import { TicketFooterCard } from './ticket-footer-card';
import { TicketLogoCard } from './ticket-logo-card';

/**
 * Only the texts of the help at the foot of the page; the second side takes its points from the
 * shared workstation list.
 */
const SIDES = [
  {
    title: 'Personalización de Ticket (esta página)',
    points: [
      'Se sincroniza entre TODOS los terminales',
      'Logo del ticket (aparece en todos los tickets)',
      'Mensaje de pie de ticket',
      'Todos los puntos de venta usan el mismo branding',
    ],
  },
  { title: 'Configuración de Impresora', points: WORKSTATION_SCOPE },
];

/**
 * Two rights are at work here: `settings.printer_config` opens the page, while the cards ask for
 * `settings.printer_config.branding` before they allow a change. Somebody with only the first can
 * read everything and save nothing.
 */
export function PrinterConfigPage() {
  const { gymId, branchId } = useGymContext();
  // Comes before the guard, so a user without a branch or gym reads this alert whatever their
  // rights are. It also narrows both ids to strings, which the components below require.
  if (!gymId || !branchId)
    return <Alert kind="danger" title="No tienes una sucursal o gimnasio asignado. Contacta al administrador." />;
  return (
    <SettingsGuard access="settings.printer_config" refusal="No tienes permisos para configurar tickets">
      <TicketSettings gymId={gymId} branchId={branchId} />
    </SettingsGuard>
  );
}

/**
 * A component of its own because its hooks need a branch id, and hooks can't be called after the
 * early return in `PrinterConfigPage`.
 */
function TicketSettings({ gymId, branchId }: { gymId: string; branchId: string }) {
  // While there is no name the badge list is empty, so no blank badge appears.
  const branchName = useBranchName();
  // Only feeds the refresh button in the header. Each card calls the same hook with the same
  // branch id for its own content and its own refresh button.
  const { isLoading, refetch } = useTicketBranding(branchId);
  return (
    <SettingsPage
      title="Personalización de Ticket"
      subtitle="Configura el logo y mensaje de los tickets de venta"
      badges={branchName ? [{ label: branchName }] : []}
      refresh={{ isLoading, onRefresh: refetch }}
    >
      <Alert
        title="Configuración de impresora por terminal"
        action={
          <Button variant="neutral" size="small" linkTo={ROUTES.SETTINGS.WORKSTATION}>
            Ir a Configuración de Impresora
          </Button>
        }
      >
        La selección de impresora ahora se configura por cada terminal/computadora. Esto permite que cada punto de venta
        use su propia impresora.
      </Alert>
      <CardPair>
        <TicketLogoCard gymId={gymId} branchId={branchId} />
        <TicketFooterCard branchId={branchId} />
      </CardPair>
      <ComparisonHelp title="Ayuda: Diferencia entre configuración de Ticket y Terminal" sides={SIDES} />
    </SettingsPage>
  );
}
