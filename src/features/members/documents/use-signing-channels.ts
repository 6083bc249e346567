/** The ways to the signing page other than the code: a link for the member, or this computer's screen. */
import { useRef } from 'react';
import { useAction } from '@/common/async/use-action';
import { useGymIdentity } from '@/common/gym-identity';
import { openSignaturePage, openWhatsApp } from '@/common/links/outside-links';
import { datosOError } from '@/common/server/server-error';
import { copyText } from '@/common/ui/controls/copy-text';
import { toast } from '@/common/ui/feedback/toast';
import { memberDocumentsClient, type SigningChannel } from './member-documents-client';
import type { SocioQueFirma } from './signing-request';

const NO_LINK = 'No se pudo preparar el link de firma';

export function useSigningChannels({ memberId, nombre, telefono }: SocioQueFirma) {
  const { gymName } = useGymIdentity();
  // Filled only when a request succeeds, so after a failure the next press asks again.
  const knownLink = useRef<string>(null);
  const addressFor = async (channel: SigningChannel) =>
    datosOError(await memberDocumentsClient.createSigningRequest(memberId, channel), NO_LINK).url;
  // Copying it twice gives the same link.
  const link = async () => (knownLink.current ??= await addressFor('LINK'));

  // Copying and WhatsApp share the kept link; the screen asks for an address of its own at each
  // press, under its own channel.
  const ways = {
    copy: async () =>
      copyText(await link(), { success: 'Link copiado. Vale 7 días.', failure: 'No se pudo copiar el link' }),
    // Greets by the first word of the name: `Ana Ruiz` becomes `Ana`.
    whatsapp: async () =>
      openWhatsApp(
        telefono ?? '',
        `Hola ${nombre.split(' ', 1)[0]}, firma tus documentos de ${gymName || 'tu gimnasio'} aquí: ${await link()}`,
      ),
    screen: async () => openSignaturePage(await addressFor('DESK_SCREEN')),
  };
  // One action carries all three ways, so `isBusy` covers whichever is running, and an error in
  // any of them ends in the same toast, with `NO_LINK` where it has no message.
  const { mutate: handOver, isPending: isBusy } = useAction((way: keyof typeof ways) => ways[way](), {
    onError: ({ message }) => toast.error(message || NO_LINK),
  });
  return { handOver, isBusy };
}
