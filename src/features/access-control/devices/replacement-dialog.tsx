/** Asked when another terminal is found on the cable of a registered one: whether it takes that one's place. */
import { z } from 'zod';
import { ActionError } from '@/common/async/action-error';
import { isProvisioned } from '@/common/rules/access/provision-outcome';
import { PasswordInput } from '@/common/session/password-input';
import { toast } from '@/common/ui/feedback/toast';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import type { SadpDevice } from '@main/bridge/types/terminal-network.types';
import type { DeviceWithBranch } from '@main/bridge/types/terminals.types';
import { answerOf, messageOf } from '../public/bridge-answer';
import { hasAddress, joinTerminalNetwork } from '../public/terminal-cable';
import { terminalPortState } from '../public/terminal-port-state';
import type { TerminalRegistry } from '../public/use-access-control-devices';
import type { HostNetwork } from '../public/use-host-network-profile';
import { refreshTerminalStatus } from '../status/terminal-status-store';

/**
 * The pair that the question is about: the registered row keeps its id, name and branch, and the
 * terminal found supplies the hardware address that is to take it over.
 */
export interface Replacement {
  device: DeviceWithBranch;
  /** The one that answers on its cable. */
  terminal: SadpDevice;
}

interface ReplacementDialogProps extends Replacement {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  registry: TerminalRegistry;
  network: HostNetwork;
}

/**
 * An empty password is valid: it means that the new terminal has the same one as the old.
 */
const schema = z.object({ password: z.string() });

/** One that was used elsewhere has an address which this computer may not reach yet. */
async function reach({ device, terminal, registry, network }: ReplacementDialogProps): Promise<void> {
  // Uses the profile that the reload returns, because `network.profile` in these props is still
  // the one from the last render.
  const profile = await network.reload(true);
  // Nothing needs joining if the terminal has no address to reach, or if the port for the address
  // it answered from is ready already.
  if (!hasAddress(terminal) || terminalPortState(profile, terminal.respondedFrom).state === 'ready') return;
  // The port is looked up by the registered terminal's address, since the new one hangs on that
  // same cable.
  const port = terminalPortState(profile, device.ipAddress);
  if (port.state !== 'ready') throw new ActionError('No se encontró el puerto de red al que llega el terminal.');
  // Holds the other terminals' addresses. With .201 being replaced and .202 also registered, the
  // list is just .202, so the address being taken over doesn't count as somebody else's.
  const registeredIps = registry.devices.filter(({ id }) => id !== device.id).map(({ ipAddress }) => ipAddress);
  // A fault comes back as text and not as an exception. Throwing it here stops the replacement
  // before the terminal is provisioned.
  const fault = await joinTerminalNetwork({ network, port: port.nic, terminal, registeredIps });
  if (fault) throw new ActionError(fault);
}

export function ReplacementDialog(props: ReplacementDialogProps) {
  const { device, terminal, registry } = props;
  const form = useZodForm(schema, { password: '' });

  // Reaches the terminal, provisions it, then saves its password. A failure in the first two
  // throws, so the registry never gets the password of a terminal that didn't take the place.
  async function replace({ password }: z.output<typeof schema>) {
    await reach(props);
    // Without a typed password no credentials are sent at all, rather than an empty password.
    const credentials = password ? { username: device.username, password } : undefined;
    const answer = await answerOf(
      () =>
        window.api!.accessControl.provisionTerminalIp({
          deviceId: device.id,
          replacementMac: terminal.mac,
          credentials,
        }),
      { log: 'Error replacing the terminal:' },
    );
    // A successful call isn't enough: its outcome must also say that the terminal was provisioned.
    if (!answer.success || !isProvisioned(answer.data))
      throw new ActionError(messageOf(answer) || 'No se pudo usar el terminal como reemplazo');
    // With nothing typed there is nothing to save, and the provisioning answer, known to be a
    // success by now, stands in for the save.
    const saved = password ? await registry.updateDevice(device.id, { password }) : answer;
    // A password that couldn't be saved is reported but not thrown. The terminal has already taken
    // its place, so submitting the form again would repeat a step that is done.
    if (saved.success) toast.success(`${device.name}: ${answer.data.message}`);
    else toast.error('El terminal ya tomó su lugar, pero no se guardó su contraseña. Escríbela en «Editar».');
    // Awaited, so the list is fetched again before the submit ends; the status refresh goes on by
    // itself.
    await registry.refetch();
    void refreshTerminalStatus();
    return true;
  }

  return (
    <FormDialog
      form={form}
      open={props.open}
      onOpenChange={props.onOpenChange}
      size="narrow"
      title={`¿Reemplaza a «${device.name}»?`}
      description={`En su cable contesta otro terminal: ${terminal.model || 'Terminal Hikvision'} · ${terminal.mac}. Si lo cambiaste, el nuevo toma su nombre y su sucursal; las huellas se registran de nuevo en él.`}
      submitLabel="Usar como reemplazo"
      busyLabel="Preparando…"
      retryField="password"
      onSubmit={replace}
    >
      <FormField
        control={form.control}
        name="password"
        label="Contraseña del terminal"
        hint="Déjala vacía si es la misma del anterior"
      >
        {(field) => (
          <PasswordInput
            {...field}
            autoFocus
            autoComplete="new-password"
            placeholder="La que se definió al activarlo"
          />
        )}
      </FormField>
    </FormDialog>
  );
}
