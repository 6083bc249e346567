/** Stores the gym's logo and each branch's ticket logo and footer. The changed row comes back with the sync. */
import { type FileToStore, requestUploadUrl } from '@/common/files/presigned-upload';
import { StorageCategory } from '@/common/files/storage-category';
import { restCall, restDelete } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { capitalized } from '@/common/text/words';
import { okResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { branchTicketBranding, gymBranding } from '@main/powersync/tables/gym.tables';
import type { BranchTicketBranding, GymBranding } from '@main/powersync/tables/row-types';

/** `Fields`: the owner, and only what changes. */
function brandingService<Row, Fields>(path: string, table: TableDefinition, kind: StorageCategory, name: string) {
  // The client is bound to the service's path. `upsert` posts to that path without a row id: the
  // owner inside the fields tells whose branding it is.
  const client = createApiClient(path);
  return {
    requestPresignedUrl: (image: FileToStore) => requestUploadUrl(kind, image),
    upsert: (fields: Fields) => restCall<Row>(client, 'post', '', fields, `Failed to save ${name}`),
    async delete(brandingId: string): Promise<ResultEnvelope<{ message: string }>> {
      const answer = await restDelete(client, table, brandingId, `Failed to delete ${name}`);
      // The failure passes through as it came; the empty message is there only to fit the declared
      // type, so callers must look at `success` first.
      if (!answer.success) return { ...answer, data: { message: '' } };
      // `name` is given in lower case to sit inside the failure texts, and is capitalized here
      // because it opens the sentence.
      return okResult({ message: `${capitalized(name)} deleted` });
    },
  };
}

/**
 * Only `gymId` is required, so a caller can send just the logo fields that change.
 */
export const gymBrandingService = brandingService<
  GymBranding,
  Pick<GymBranding, 'gymId'> & Partial<Pick<GymBranding, 'logoPublicUrl' | 'logoMimeType' | 'logoR2Key'>>
>('/gym-branding', gymBranding, StorageCategory.GYM_LOGO, 'gym branding');

/**
 * The logo and the footer share one row but are optional separately: a new footer can be sent with
 * `branchId` and `ticketFooterMessage` alone, without repeating the logo's fields.
 */
export const branchTicketBrandingService = brandingService<
  BranchTicketBranding,
  Pick<BranchTicketBranding, 'branchId'> &
    Partial<
      Pick<
        BranchTicketBranding,
        'ticketLogoPublicUrl' | 'ticketLogoMimeType' | 'ticketLogoR2Key' | 'ticketFooterMessage'
      >
    >
>('/branch-ticket-branding', branchTicketBranding, StorageCategory.BRANCH_TICKET_LOGO, 'ticket branding');
