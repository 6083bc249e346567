/** The new account to hand over. The password is shown here and nowhere else. */
import { MessageCircle } from 'lucide-react';
import { useGymIdentity } from '@/common/gym-identity';
import { openWhatsApp, shareOnWhatsApp } from '@/common/links/outside-links';
import { Button } from '@/common/ui/controls/button';
import { CopyButton } from '@/common/ui/controls/copy-button';
import { Fact, Facts } from '@/common/ui/display/facts';
import { UnreadAtFirst } from '@/common/ui/overlays/unread-at-first';
import { type PortalKind, portalCredentialsMessage, providerPortalUrl } from '../portal-texts';

interface PortalCredentialsCardProps {
  nombre: string;
  /**
   * When null, both the row on the card and the line in the message are left out.
   */
  correo: string | null;
  contrasena: string;
  telefono: string | null;
  tipo: PortalKind;
}

/**
 * `telefono` is split off because it only decides how to send: with a number WhatsApp opens on
 * that chat, without one the message is shared with no recipient set. The rest goes into the
 * message.
 */
export function PortalCredentialsCard({ telefono, ...credentials }: PortalCredentialsCardProps) {
  const { gymName } = useGymIdentity();
  const { correo, contrasena } = credentials;
  const message = portalCredentialsMessage({ ...credentials, gimnasio: gymName || 'el gimnasio' });
  return (
    <section className="col-span-2 mb-3 flex flex-col gap-3 rounded-control border border-line bg-recessed p-4">
      <UnreadAtFirst />
      <Facts>
        <Fact name="Portal">{providerPortalUrl().replace(/^https?:\/\//, '') || '—'}</Fact>
        {correo && <Fact name="Usuario">{correo}</Fact>}
        <Fact name="Contraseña">
          <code>{contrasena}</code>
        </Fact>
      </Facts>
      <p className="text-sm text-secondary">
        Es temporal: la tendrá que cambiar al entrar. Compártela ahora; después ya no se vuelve a mostrar.
      </p>
      <div className="flex flex-wrap gap-2">
        <CopyButton value={message} failure="No se pudo copiar. Selecciona el texto y cópialo a mano." />
        <Button
          variant="neutral"
          icon={<MessageCircle aria-hidden />}
          onClick={() => (telefono ? openWhatsApp(telefono, message) : shareOnWhatsApp(message))}
        >
          Enviar por WhatsApp
        </Button>
      </div>
    </section>
  );
}
