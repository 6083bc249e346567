/** Above the review: what of the file the import leaves out. */
import { Alert } from '@/common/ui/feedback/alert';

export const IgnoredColumns = ({ avisos }: { avisos: readonly string[] }) =>
  avisos.length > 0 && (
    <Alert>
      <ul className={avisos.length > 1 ? 'list-disc pl-4' : undefined}>
        {avisos.map((text) => (
          <li key={text}>{text}</li>
        ))}
      </ul>
    </Alert>
  );
