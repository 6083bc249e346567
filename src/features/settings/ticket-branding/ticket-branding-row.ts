/** The logo and the footer of a branch's tickets, as the replica holds them. */
import type { SqlRow } from '@main/bridge/types/db.types';
import { branchTicketBranding } from '@main/powersync/tables/gym.tables';
import type { BranchTicketBranding } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';

export const TICKET_BRANDING_OF_BRANCH =
  'SELECT * FROM "BRANCH_TICKET_BRANDING" WHERE branch_id = ? AND deleted_at IS NULL LIMIT 1';

export const ticketBrandingOf = (row: SqlRow): BranchTicketBranding => recordOf(branchTicketBranding, row);
