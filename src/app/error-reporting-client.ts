/** The window's reporting client: what escapes every screen, and the replica's failures. */
import {
  createReportClient,
  type CaptureReplicaFailure,
  type ClientOptions,
} from '@/common/error-reporting/report-client';

export function iniciar(options: ClientOptions): CaptureReplicaFailure {
  const client = createReportClient(options, {
    proceso: 'ventana',
    platform: 'javascript',
    // Paths live in the hash.
    transaction: () => location.hash.slice(1),
  });
  addEventListener('error', ({ error }) => {
    if (error) client.captureUncaught(error, 'error');
  });
  addEventListener('unhandledrejection', ({ reason }) => client.captureUncaught(reason, 'unhandledrejection'));
  return client.captureReplicaFailure;
}
