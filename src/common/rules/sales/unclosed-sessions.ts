/** Cash sessions whose drawer somebody is responsible for: a pause doesn't end that, only the cut does. */
import { quotedCodes } from '@/common/text/sql-lists';
import type { CashSessionStatus } from '@main/powersync/tables/enums';

export const UNCLOSED_STATUSES: readonly CashSessionStatus[] = ['OPEN', 'PAUSED'];

export const UNCLOSED_SESSION_CLAUSE = `status IN (${quotedCodes(UNCLOSED_STATUSES)})`;
