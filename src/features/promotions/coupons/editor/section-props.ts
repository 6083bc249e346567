import type { ZodForm } from '@/common/ui/forms/use-zod-form';
import type { DiscountForm } from './discount-form';

/** What every section of the discount editor receives. */
export interface SectionProps {
  form: ZodForm<DiscountForm>;
  /** The code and the type of an existing discount can't change. */
  isExisting: boolean;
  /** Once a sale has used it, nothing that decides its amount can. */
  isUsed: boolean;
}
