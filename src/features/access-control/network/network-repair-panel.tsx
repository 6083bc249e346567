/** This computer's adapters, with the way back to automatic addressing for one that was left badly configured. */
import { useState } from 'react';
import { Button } from '@/common/ui/controls/button';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import type { HostNic } from '@main/bridge/types/terminal-network.types';
import type { HostNetwork } from '../public/use-host-network-profile';
import { DisconnectedNicCard, NicCard } from './nic-cards';
import { useNicRestore } from './use-nic-restore';

/** It shows the page's profile: with a copy of its own it would still offer to restore a port that was just prepared. */
export function NetworkRepairPanel({ network: { profile, reload } }: { network: HostNetwork }) {
  // The callback runs after each restore or undo, whatever came of it, so the cards are drawn from
  // a newly read profile and not from what the action was expected to do.
  const { restore, restoringAlias, offer, dropOffer, undo, isUndoing } = useNicRestore(() => reload(true));
  // Off, a healthy adapter shows no restore button, unless it holds the pending temporary address.
  // Adapters without a valid address show theirs regardless, because they are what the panel is
  // for.
  const [showsAdvanced, setShowsAdvanced] = useState(false);
  // The alias outlives the closing, for the dialog's last frames.
  const [question, setQuestion] = useState({ open: false, alias: '' });
  // This return has to stay below the hooks. React counts on the same hooks in the same order at
  // each render, and the profile can go from null to loaded while the panel is mounted.
  if (!profile) return null;

  // The three lists are drawn in the order broken, working, disconnected. A pending temporary
  // address raises the warning by itself, even with no broken adapter, and its alias decides which
  // working card gets a restore button without the advanced option.
  const { nics, brokenNics, disconnectedNics, hasPendingTempIp, pendingTempIpAlias } = profile;
  // One change at a time: while a restore or an undo runs, the button of each card is disabled,
  // but only the card whose alias is being restored shows the spinner. With "Ethernet 2" in
  // progress, "Ethernet" has busy false and disabled true.
  const restoreProps = (nic: HostNic) => ({
    nic,
    busy: restoringAlias === nic.interfaceAlias,
    disabled: restoringAlias !== undefined || isUndoing,
    // The button only opens the question. The restore itself starts from the dialog's
    // confirmation, after the user has been told what will be lost.
    onRestore: (alias: string) => setQuestion({ open: true, alias }),
  });
  const terminalPort = nics.find(
    (nic) => nic.interfaceAlias === question.alias && nic.dhcpEnabled === false && !nic.hasDefaultGateway,
  );

  // Keys of the working and broken cards join alias and address, so one adapter listed with two
  // addresses gives two distinct keys. Disconnected adapters get no restore button. Closing the
  // dialog changes only `open` and keeps the alias, so the confirmation checks `open` first: a
  // press during the closing frames must not start a second restore.
  return (
    <Card>
      <CardHeader className="flex-col">
        <CardTitle>Red de esta computadora</CardTitle>
        <CardDescription>
          Tarjetas de red detectadas. Si alguna quedó mal configurada, "Restaurar" la devuelve a IP y DNS automáticos
          (no necesita internet).
        </CardDescription>
      </CardHeader>
      <CardContent className="gap-2">
        {offer && (
          <Alert
            kind="warning"
            title={`Se quitó la IP fija ${offer.ipAddress} de ${offer.interfaceAlias}`}
            action={
              <>
                <Button variant="neutral" size="small" disabled={isUndoing} onClick={dropOffer}>
                  Descartar
                </Button>
                <Button size="small" isLoading={isUndoing} onClick={() => undo(offer)}>
                  Deshacer
                </Button>
              </>
            }
          >
            Si esa tarjeta es la que conecta el terminal, déjala como estaba: se repondrá {offer.ipAddress} /{' '}
            {offer.subnetMask}, sin puerta de enlace.
          </Alert>
        )}
        {(brokenNics.length > 0 || hasPendingTempIp) && (
          <Alert kind="warning">
            {hasPendingTempIp && 'Quedó una dirección temporal de una migración sin terminar. '}
            {brokenNics.length > 0
              ? 'Hay una tarjeta sin dirección válida (169.254.x): esta computadora no tendrá red por ahí. Pulsa Restaurar en esa tarjeta.'
              : 'Restaura la tarjeta afectada si notas problemas de red.'}
          </Alert>
        )}
        {nics.length + brokenNics.length + disconnectedNics.length === 0 ? (
          <p className="text-secondary">No se detectaron tarjetas de red.</p>
        ) : (
          <ul className="flex flex-col gap-2">
            {brokenNics.map((nic) => (
              <NicCard key={nic.interfaceAlias + nic.ipAddress} {...restoreProps(nic)} broken showRestore />
            ))}
            {nics.map((nic) => (
              <NicCard
                key={nic.interfaceAlias + nic.ipAddress}
                {...restoreProps(nic)}
                showRestore={showsAdvanced || (hasPendingTempIp && nic.interfaceAlias === pendingTempIpAlias)}
              />
            ))}
            {disconnectedNics.map((nic) => (
              <DisconnectedNicCard key={nic.interfaceAlias} nic={nic} />
            ))}
          </ul>
        )}
        {nics.length > 0 && (
          <Button
            variant="neutral"
            text
            size="small"
            className="self-start"
            aria-expanded={showsAdvanced}
            onClick={() => setShowsAdvanced(!showsAdvanced)}
          >
            {showsAdvanced ? 'Ocultar opciones avanzadas' : 'Necesito restaurar una tarjeta que se ve bien…'}
          </Button>
        )}
      </CardContent>
      <ConfirmDialog
        open={question.open}
        onOpenChange={(open) => setQuestion({ ...question, open })}
        title={`Restaurar ${question.alias}`}
        description="Se pondrá esta tarjeta en IP y DNS automáticos (DHCP) y se quitarán las direcciones fijas que tenga. Windows pedirá permiso de administrador. La red puede cortarse unos segundos mientras se renueva."
        actionLabel="Restaurar"
        onConfirm={() => question.open && restore(question.alias)}
      >
        {terminalPort && (
          <Alert kind="warning">
            Ojo: esta tarjeta tiene IP fija ({terminalPort.ipAddress}) y sin puerta de enlace — suele ser el puerto
            dedicado al terminal. Al restaurarla se borra esa IP y el terminal dejará de ser alcanzable hasta que la
            vuelvas a configurar a mano.
          </Alert>
        )}
      </ConfirmDialog>
    </Card>
  );
}
