import { SelectItem } from '@/common/ui/fields/select-field';
import { ANNOUNCEMENT_CATEGORIES, ANNOUNCEMENT_CATEGORY_LABELS } from '../templates/announcement-template';

/** Elements, not a component: a closed select reads its labels from its children. */
export const CATEGORY_ITEMS = ANNOUNCEMENT_CATEGORIES.map((category) => (
  <SelectItem key={category} value={category}>
    {ANNOUNCEMENT_CATEGORY_LABELS[category]}
  </SelectItem>
));
