/** Stores the gym's logo and each branch's ticket logo and footer. The changed row comes back with the sync. */
import { type FileToStore, requestUploadUrl } from '@/common/files/presigned-upload';
import { StorageCategory } from '@/common/files/storage-category';
import { pathOf } from '@/common/rest/api-client';
import { restCall } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { okResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { BranchTicketBranding, GymBranding } from '@main/powersync/tables/row-types';

/** `Fields`: the owner, and only what changes. */
function brandingService<Row, Fields>(path: string, kind: StorageCategory, name: string) {
  const client = createApiClient(path);
  return {
    requestPresignedUrl: (image: FileToStore) => requestUploadUrl(kind, image),
    upsert: (fields: Fields) => restCall<Row>(client, 'post', '', fields, `Failed to save ${name}`),
    async delete(brandingId: string): Promise<ResultEnvelope<{ message: string }>> {
      const answer = await restCall(client, 'delete', pathOf(brandingId), undefined, `Failed to delete ${name}`);
      if (!answer.success) return { ...answer, data: { message: '' } };
      return okResult({ message: `${name[0]!.toUpperCase()}${name.slice(1)} deleted` });
    },
  };
}

export const gymBrandingService = brandingService<
  GymBranding,
  Pick<GymBranding, 'gymId'> & Partial<Pick<GymBranding, 'logoPublicUrl' | 'logoMimeType' | 'logoR2Key'>>
>('/gym-branding', StorageCategory.GYM_LOGO, 'gym branding');

export const branchTicketBrandingService = brandingService<
  BranchTicketBranding,
  Pick<BranchTicketBranding, 'branchId'> &
    Partial<
      Pick<
        BranchTicketBranding,
        'ticketLogoPublicUrl' | 'ticketLogoMimeType' | 'ticketLogoR2Key' | 'ticketFooterMessage'
      >
    >
>('/branch-ticket-branding', StorageCategory.BRANCH_TICKET_LOGO, 'ticket branding');
