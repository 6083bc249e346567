/** The receipts and invoices of one expense. */
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { AttachmentsPanel } from '@/common/files/attachments-panel';
import { expenseAttachmentsService } from './expense-attachments-service';
import {
  useDeleteExpenseAttachment,
  useDownloadExpenseAttachment,
  useExpenseAttachments,
  useUploadExpenseAttachment,
} from './use-expense-attachments';

/**
 * Hands the panel the list, the actions and the rights of one expense. Attaching and removing are
 * separate rights, so a user may have one without the other. The hooks are called right in the
 * props, so none of them may be moved behind a condition. `signDownload` gives null when no
 * address could be had.
 */
export function ExpenseAttachmentsCard({ expenseId }: { expenseId: string }) {
  return (
    <AttachmentsPanel
      entityId={expenseId}
      attachments={useExpenseAttachments(expenseId)}
      upload={useUploadExpenseAttachment()}
      remove={useDeleteExpenseAttachment()}
      download={useDownloadExpenseAttachment()}
      signDownload={({ id }) => expenseAttachmentsService.requestDownloadUrl(id)}
      config={{ enablePreview: true }}
      canUpload={usePermissionGuard({ access: 'finance.expenses.detail.attach' }).hasAccess}
      canDelete={usePermissionGuard({ access: 'finance.expenses.detail.remove_attachment' }).hasAccess}
    />
  );
}
