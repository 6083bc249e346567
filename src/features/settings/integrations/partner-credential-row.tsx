/** A partner application: what it may do, its state, and what can be done with it while it is active. */
import { KeyRound, Plug, RotateCw, ShieldOff, Webhook } from 'lucide-react';
import { parseDateTime, SHORT_MONTHS } from '@/common/days/date-texts';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Status } from '@/common/ui/display/status';
import { Explained } from '@/common/ui/overlays/explained';
import type { PartnerCredential } from './partner-credentials-service';

/**
 * The row only reports which of these was chosen; carrying it out is up to whoever passes
 * `onAction`. A new member also needs a button in `CredentialActions`, since nothing there loops
 * over this union.
 */
export type CredentialAction = 'rotate-secret' | 'rotate-webhook-secret' | 'webhook-url' | 'revoke';

/**
 * The day is read in the time zone of the computer, not in UTC. An instant of 02:00 UTC on 5 March
 * therefore reads as "4 de ..." on a computer five hours behind UTC, and two operators may see
 * different days for one credential.
 */
function computerDay(instant: string): string {
  const date = parseDateTime(instant);
  // `getMonth()` counts from 0, so January takes the first entry of `SHORT_MONTHS`. An instant
  // that can't be parsed gives a dash rather than "NaN de undefined NaN".
  return date ? `${date.getDate()} de ${SHORT_MONTHS[date.getMonth()]} ${date.getFullYear()}` : '—';
}

interface PartnerCredentialRowProps {
  credential: PartnerCredential;
  /**
   * Gets the whole credential, so that the receiver has its id, gym and current webhook address at
   * hand without looking them up in the list.
   */
  onAction: (action: CredentialAction, credential: PartnerCredential) => void;
}

/**
 * An active credential gets its webhook state and its buttons; any other gets a short text instead
 * of the buttons. The scopes serve as React keys, so they must not repeat within one credential. A
 * webhook address that is null or empty counts as not configured, both for the badge and for the
 * label of the button.
 */
export function PartnerCredentialRow({ credential, onAction }: PartnerCredentialRowProps) {
  const { name, clientId, scopes, webhookUrl, createdAt, revokedAt } = credential;
  // Decided by `status` alone. `revokedAt` only adds the date at the bottom, so a credential with
  // an unfamiliar status reads "Revocada" without a day and offers no actions.
  const isActive = credential.status === 'active';
  return (
    <li className="flex flex-wrap items-start gap-x-6 gap-y-2 border-t border-line px-4 py-3" aria-label={name}>
      <div className="flex min-w-72 flex-1 flex-col gap-1">
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
          <h3 className="min-w-0 font-medium wrap-anywhere">{name}</h3>
          <Status tone={isActive ? 'ok' : 'danger'}>{isActive ? 'Activa' : 'Revocada'}</Status>
          {isActive && (
            <Explained text={webhookUrl || undefined}>
              <Status tone={webhookUrl ? 'ok' : 'warning'}>
                {webhookUrl ? 'Webhooks configurados' : 'Webhooks sin configurar'}
              </Status>
            </Explained>
          )}
        </div>
        <p className="flex items-center gap-1.5 text-sm text-secondary">
          <KeyRound aria-hidden className="size-3.5 shrink-0" />
          <code className="min-w-0 font-mono break-all select-all">{clientId}</code>
        </p>
        <ul className="flex flex-wrap gap-1" aria-label="Permisos">
          {scopes.map((scope) => (
            <li key={scope}>
              <Badge className="font-mono">{scope}</Badge>
            </li>
          ))}
        </ul>
        <p className="text-xs text-secondary">
          Creada el {computerDay(createdAt)}
          {revokedAt && ` · Revocada el ${computerDay(revokedAt)}`}
        </p>
      </div>
      {isActive ? (
        <CredentialActions hasWebhooks={Boolean(webhookUrl)} onAction={(action) => onAction(action, credential)} />
      ) : (
        <p className="text-sm text-secondary italic">Sin acciones disponibles</p>
      )}
    </li>
  );
}

interface CredentialActionsProps {
  /**
   * Changes nothing but the label of the address button: the same `webhook-url` action serves for
   * the first address and for a later one.
   */
  hasWebhooks: boolean;
  /**
   * Without the credential, which the row adds before it passes the action on.
   */
  onAction: (action: CredentialAction) => void;
}

/**
 * Each button just names its action; nothing is sent or confirmed here. Rotating the webhook
 * secret is offered even while no address is configured.
 */
const CredentialActions = ({ hasWebhooks, onAction }: CredentialActionsProps) => (
  <div className="flex flex-wrap gap-2">
    <Button
      variant="neutral"
      outline
      size="small"
      icon={<RotateCw aria-hidden />}
      onClick={() => onAction('rotate-secret')}
    >
      Rotar secret
    </Button>
    <Button
      variant="neutral"
      outline
      size="small"
      icon={<Webhook aria-hidden />}
      title="Rota (o mintea) el secret que firma los webhooks salientes y las consultas al partner"
      onClick={() => onAction('rotate-webhook-secret')}
    >
      Rotar webhook secret
    </Button>
    <Button
      variant="neutral"
      outline
      size="small"
      icon={<Plug aria-hidden />}
      title="Configura o repara la URL a donde Nubo Desk entrega los webhooks firmados"
      onClick={() => onAction('webhook-url')}
    >
      {hasWebhooks ? 'Editar URL webhooks' : 'Configurar webhooks'}
    </Button>
    <Button variant="danger" outline size="small" icon={<ShieldOff aria-hidden />} onClick={() => onAction('revoke')}>
      Revocar
    </Button>
  </div>
);
