/** The gym's logo, and the logo and footer of a branch's tickets: shown live, changed by the server. */
import { useMutation, useQueryClient } from '@tanstack/react-query';
import { usePresignedImageUrl } from '@/common/files/presigned-image';
import { uploadToR2 } from '@/common/files/upload-to-r2';
import type { QueryKey } from '@/common/query-keys';
import { useRecord } from '@/common/replica/use-rows';
import { datosOError } from '@/common/server/server-error';
import type { SqlRow } from '@main/bridge/types/db.types';
import { gymBranding } from '@main/powersync/tables/gym.tables';
import type { GymBranding } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { branchTicketBrandingService, gymBrandingService } from '../branding-services';
import { TICKET_BRANDING_OF_BRANCH, ticketBrandingOf } from '../ticket-branding-row';

const gymKey = (gymId: string | null | undefined) => ['gym-branding', gymId || 'none'];
const ticketKey = (branchId: string | null | undefined) => ['branch-ticket-branding', branchId || 'none'];

function useBrandingRow<Row>(
  queryKey: QueryKey,
  sql: string,
  owner: string | null | undefined,
  transform: (row: SqlRow) => Row,
  keyOfLogo: (row: Row) => string | null,
) {
  const read = useRecord(queryKey, sql, [owner ?? ''], { transform });
  const row = read.data;
  const displayUrl = usePresignedImageUrl(row && keyOfLogo(row));
  return { ...read, data: row ? { ...row, displayUrl } : null };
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

/** A change that the server confirms; its failure is thrown with the reason. */
function useBrandingChange<Input, Result>(
  change: (input: Input) => Promise<Result>,
  changedKey: (input: Input) => QueryKey,
) {
  const cache = useQueryClient();
  return useMutation({
    mutationFn: change,
    onSuccess: (_, input) => cache.invalidateQueries({ queryKey: changedKey(input) }),
  });
}

/** The previous logo stays until the row names the new one. */
async function storeLogo(
  service: typeof gymBrandingService | typeof branchTicketBrandingService,
  owner: { gymId: string; branchId?: string },
  file: File,
) {
  const target = datosOError(
    await service.requestPresignedUrl({ ...owner, mimeType: file.type }),
    'Failed to obtain presigned URL',
  );
  datosOError(
    await uploadToR2({ uploadUrl: target.uploadUrl, blob: file, mimeType: file.type }),
    'Failed to upload to R2',
  );
  return target;
}

export const useUploadGymLogo = () =>
  useBrandingChange(
    async ({ gymId, file }: { gymId: string; file: File }) => {
      const { publicUrl, r2Key } = await storeLogo(gymBrandingService, { gymId }, file);
      const logo = { logoPublicUrl: publicUrl, logoMimeType: file.type, logoR2Key: r2Key };
      return datosOError(await gymBrandingService.upsert({ gymId, ...logo }), 'Failed to save branding row');
    },
    ({ gymId }) => gymKey(gymId),
  );

export const useDeleteGymLogo = () =>
  useBrandingChange(
    async ({ brandingId }: { brandingId: string; gymId: string }) =>
      datosOError(await gymBrandingService.delete(brandingId), 'Failed to delete gym logo'),
    ({ gymId }) => gymKey(gymId),
  );

export const useUploadTicketLogo = () =>
  useBrandingChange(
    async ({ gymId, branchId, file }: { gymId: string; branchId: string; file: File }) => {
      const { publicUrl, r2Key } = await storeLogo(branchTicketBrandingService, { gymId, branchId }, file);
      const logo = { ticketLogoPublicUrl: publicUrl, ticketLogoMimeType: file.type, ticketLogoR2Key: r2Key };
      return datosOError(
        await branchTicketBrandingService.upsert({ branchId, ...logo }),
        'Failed to save ticket branding row',
      );
    },
    ({ branchId }) => ticketKey(branchId),
  );

export const useUpdateTicketFooter = () =>
  useBrandingChange(
    async (footer: { branchId: string; ticketFooterMessage: string | null }) =>
      datosOError(await branchTicketBrandingService.upsert(footer), 'Failed to update ticket branding'),
    ({ branchId }) => ticketKey(branchId),
  );

export const useDeleteTicketLogo = () =>
  useBrandingChange(
    async ({ brandingId }: { brandingId: string; branchId: string }) =>
      datosOError(await branchTicketBrandingService.delete(brandingId), 'Failed to delete ticket logo'),
    ({ branchId }) => ticketKey(branchId),
  );
