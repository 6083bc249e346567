/** Reads again what a page shows, and says so while it does. */
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/common/ui/controls/button';

export function RefreshButton({ refetch }: { refetch: () => unknown }) {
  const [isRefreshing, setIsRefreshing] = useState(false);
  return (
    <Button
      variant="neutral"
      isLoading={isRefreshing}
      icon={<RefreshCw aria-hidden />}
      onClick={() => {
        setIsRefreshing(true);
        // Promise.resolve also accepts a `refetch` that returns a plain value or nothing, and
        // `finally` takes the busy state away after a rejection as well as after success.
        void Promise.resolve(refetch()).finally(() => setIsRefreshing(false));
      }}
    >
      {isRefreshing ? 'Actualizando...' : 'Actualizar'}
    </Button>
  );
}
