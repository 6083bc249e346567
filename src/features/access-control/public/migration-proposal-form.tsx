/** The fields of a proposed move. They are checked when the move starts, not while typing. */
import { Shuffle } from 'lucide-react';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import type { HostNic } from '@main/bridge/types/terminal-network.types';
import type { MigrationProposal, ProposalPatch } from '../migration/migration-proposal';

interface MigrationProposalFormProps {
  proposal: MigrationProposal;
  /**
   * May name the same adapter more than once; the form keeps the first entry of each name, and
   * that entry's address is the one shown in the list.
   */
  nics: readonly HostNic[];
  /**
   * Puts only the suggestion button in its loading state; the address can still be typed over
   * meanwhile.
   */
  suggesting: boolean;
  /**
   * Each edit sends a patch with just the field that changed. The form holds no copy of the
   * values, so an edit becomes visible only when the owner passes down a proposal that includes
   * it.
   */
  onChange: (patch: ProposalPatch) => void;
  onSuggestAnother: () => void;
}

const addressOf = (nic: HostNic) => `${nic.ipAddress}/${nic.prefixLength}`;

const labelOf = (nic: HostNic) =>
  `${nic.interfaceAlias} — ${addressOf(nic)}${nic.hasDefaultGateway ? ' (internet)' : ''}${nic.isVirtual ? ' (virtual)' : ''}`;

/**
 * The address and the mask are passed on exactly as typed, unfinished or with spaces. The gateway
 * alone is trimmed, and an empty one becomes null, which the field shows as '' again so that the
 * input stays controlled.
 */
export function MigrationProposalForm(props: MigrationProposalFormProps) {
  const { proposal, suggesting, onChange, onSuggestAnother } = props;
  // The adapter may be missing: the list then shows its placeholder, the hint leaves out the
  // address in brackets, and the warning says "la tarjeta de red" in place of a name.
  const { nic } = proposal;
  // An adapter with several addresses is listed once for each, but is chosen by its name.
  const nics = props.nics.filter(
    (one, index, all) => all.findIndex((other) => other.interfaceAlias === one.interfaceAlias) === index,
  );
  return (
    <div className="grid grid-cols-2 gap-x-4 gap-y-1.5">
      {nics.length > 1 && (
        <Field label="Red de esta computadora" className="col-span-2">
          <SelectField
            placeholder="Seleccionar tarjeta de red"
            value={nic?.interfaceAlias ?? null}
            onValueChange={(interfaceAlias) => onChange({ interfaceAlias })}
          >
            {nics.map((option) => (
              <SelectItem key={option.interfaceAlias} value={option.interfaceAlias}>
                {labelOf(option)}
              </SelectItem>
            ))}
          </SelectField>
        </Field>
      )}
      <Field
        label="IP nueva del terminal"
        className="col-span-2"
        hint={`Se eligió una IP libre en la red de esta computadora${nic ? ` (${addressOf(nic)})` : ''}. Si tu router reparte IPs automáticamente, resérvala para el terminal.`}
      >
        <div className="flex gap-2">
          <Input
            autoFocus
            placeholder="192.168.1.200"
            value={proposal.ipAddress}
            onChange={({ target }) => onChange({ ipAddress: target.value })}
          />
          <Button
            variant="neutral"
            className="h-10"
            icon={<Shuffle aria-hidden />}
            isLoading={suggesting}
            onClick={onSuggestAnother}
          >
            Sugerir otra
          </Button>
        </div>
      </Field>
      <Field label="Máscara">
        <Input value={proposal.subnetMask} onChange={({ target }) => onChange({ subnetMask: target.value })} />
      </Field>
      <Field label="Gateway (opcional)">
        <Input
          placeholder="192.168.1.1"
          value={proposal.gateway ?? ''}
          onChange={({ target }) => onChange({ gateway: target.value.trim() || null })}
        />
      </Field>
      {proposal.needsTempAccess && (
        <Alert kind="warning" title="Windows pedirá permiso de administrador" className="col-span-2">
          <p>
            El terminal no es alcanzable desde esta red, así que la PC toma prestada la IP {proposal.tempIp} en{' '}
            {nic?.interfaceAlias ?? 'la tarjeta de red'} un momento para hablarle. Se quita sola al terminar.
          </p>
          {proposal.interruptsInternet && (
            <p className="mt-1 font-medium">
              Esa tarjeta recibe su IP por DHCP: la red de esta computadora se interrumpe unos segundos y se restaura al
              terminar. Asegúrate de que el terminal esté cableado a esta tarjeta
              {nics.length > 1 && '; si tiene su propio puerto de red, elígelo en la lista de arriba'}.
            </p>
          )}
        </Alert>
      )}
    </div>
  );
}
