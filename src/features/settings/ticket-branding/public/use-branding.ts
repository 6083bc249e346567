/** The gym's logo, and the logo and footer of a branch's tickets: shown live, changed by the server. */
import { usePresignedImage } from '@/common/files/presigned-image';
import { signAndUpload } from '@/common/files/sign-and-upload';
import type { QueryKey } from '@/common/query-keys';
import { useRecord } from '@/common/replica/use-rows';
import { notSentResult } from '@/common/server/server-error';
import { useServerAction } from '@/common/server/use-server-action';
import type { SqlRow } from '@main/bridge/types/db.types';
import { gymBranding } from '@main/powersync/tables/gym.tables';
import type { GymBranding } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { branchTicketBrandingService, gymBrandingService } from '../branding-services';
import { TICKET_BRANDING_OF_BRANCH, ticketBrandingOf } from '../ticket-branding-row';

/**
 * Null, undefined and '' all end in the same key, ['gym-branding', 'none'], so reads without a gym
 * share one cache entry and never mix with that of a real id.
 */
const gymKey = (gymId: string | null | undefined) => ['gym-branding', gymId || 'none'];
const ticketKey = (branchId: string | null | undefined) => ['branch-ticket-branding', branchId || 'none'];

/**
 * The two kinds of branding differ in table, row type and the name of the key column, so the
 * caller hands in all three and `keyOfLogo` picks the column. What comes back is the whole read,
 * with its state fields untouched and only `data` replaced by the row plus `displayUrl` and
 * `hasLogo`.
 */
function useBrandingRow<Row>(
  queryKey: QueryKey,
  sql: string,
  owner: string | null | undefined,
  transform: (row: SqlRow) => Row,
  keyOfLogo: (row: Row) => string | null,
) {
  // The SQL has one placeholder, so it needs a bound value even while the owner is unknown.
  const read = useRecord(queryKey, sql, [owner ?? ''], { transform });
  const row = read.data;
  // Without a row this is the missing row itself, so the hook below can run on every render, as
  // React requires.
  const key = row && keyOfLogo(row);
  const { url: displayUrl } = usePresignedImage(key);
  // `hasLogo` follows the stored key, not the signed URL: a logo whose URL is still on its way, or
  // could not be signed, counts as present.
  return { ...read, data: row && { ...row, displayUrl, hasLogo: Boolean(key) } };
}

export const useGymBranding = (gymId: string | null | undefined) =>
  useBrandingRow<GymBranding>(
    gymKey(gymId),
    'SELECT * FROM "GYM_BRANDING" WHERE gym_id = ? AND deleted_at IS NULL LIMIT 1',
    gymId,
    (row) => recordOf(gymBranding, row),
    ({ logoR2Key }) => logoR2Key,
  );

export const useTicketBranding = (branchId: string | null | undefined) =>
  useBrandingRow(
    ticketKey(branchId),
    TICKET_BRANDING_OF_BRANCH,
    branchId,
    ticketBrandingOf,
    ({ ticketLogoR2Key }) => ticketLogoR2Key,
  );

/** The previous logo stays until the row names the new one, so a failure here is never uncertain. */
async function storeLogo(
  service: typeof gymBrandingService | typeof branchTicketBrandingService,
  owner: { gymId: string; branchId?: string },
  file: File,
) {
  const stored = await signAndUpload({
    file,
    // The spread owner decides the request: `{ gymId }` for the gym's logo, `{ gymId, branchId }`
    // for a ticket's.
    sign: (mimeType) => service.requestPresignedUrl({ ...owner, mimeType }),
    failure: 'No se pudo subir el logo. Revisa tu conexión.',
  });
  // At this point no row has been touched, so every upload failure is reported as not sent,
  // keeping only its message.
  return stored.success ? stored : notSentResult(stored.error.message);
}

const SAVING_LOGO = { failure: 'Error al guardar el logo', mayHaveHappened: 'el logo sí se haya guardado' };
const DELETING_LOGO = { failure: 'Error al eliminar el logo', mayHaveHappened: 'el logo sí se haya eliminado' };

export const useUploadGymLogo = () =>
  useServerAction({
    ...SAVING_LOGO,
    // The order matters: the file is stored first and the row names it afterwards. If storing
    // fails, `upsert` is never reached.
    async send({ gymId, file }: { gymId: string; file: File }) {
      const stored = await storeLogo(gymBrandingService, { gymId }, file);
      if (!stored.success) return stored;
      const { publicUrl, r2Key, mimeType } = stored.data;
      return gymBrandingService.upsert({ gymId, logoPublicUrl: publicUrl, logoMimeType: mimeType, logoR2Key: r2Key });
    },
  });

export const useDeleteGymLogo = () =>
  useServerAction({
    ...DELETING_LOGO,
    send: ({ brandingId }: { brandingId: string; gymId: string }) => gymBrandingService.delete(brandingId),
  });

export const useUploadTicketLogo = () =>
  useServerAction({
    ...SAVING_LOGO,
    // Same two steps as for the gym's logo, but the upload is signed for gym and branch, while the
    // row is found by the branch alone.
    async send({ gymId, branchId, file }: { gymId: string; branchId: string; file: File }) {
      const stored = await storeLogo(branchTicketBrandingService, { gymId, branchId }, file);
      if (!stored.success) return stored;
      const { publicUrl, r2Key, mimeType } = stored.data;
      // The footer is left out on purpose of the call: fields that are not sent keep their value.
      const logo = { ticketLogoPublicUrl: publicUrl, ticketLogoMimeType: mimeType, ticketLogoR2Key: r2Key };
      return branchTicketBrandingService.upsert({ branchId, ...logo });
    },
  });

export const useUpdateTicketFooter = () =>
  useServerAction({
    // Carries no logo field, so a saved footer leaves the branch's logo as it is.
    send: (footer: { branchId: string; ticketFooterMessage: string | null }) =>
      branchTicketBrandingService.upsert(footer),
    failure: 'Error al guardar el mensaje',
    mayHaveHappened: 'el mensaje sí se haya guardado',
  });

export const useDeleteTicketLogo = () =>
  useServerAction({
    ...DELETING_LOGO,
    // Takes the id of the branding row, not of the branch. On the server this empties the logo
    // columns; the row and its footer stay.
    send: ({ brandingId }: { brandingId: string; branchId: string }) => branchTicketBrandingService.delete(brandingId),
  });
