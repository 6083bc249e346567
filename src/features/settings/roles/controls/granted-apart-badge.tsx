/** Marks a screen that doesn't open with its parent. */
import { Badge } from '@/common/ui/display/badge';
import { GRANTED_APART_TITLES, grantedApartReason } from '../model/tree-lookups';

export function GrantedApartBadge({ k }: { k: string }) {
  const reason = grantedApartReason(k);
  return (
    reason && (
      <Badge color={reason === 'dinero' ? 'orange' : 'default'} title={GRANTED_APART_TITLES[reason]}>
        {reason}
      </Badge>
    )
  );
}
