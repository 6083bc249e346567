/** The main process's reporting client: uncaught errors, and the replica's failures. */
import os from 'node:os';
import process from 'node:process';
import {
  createReportClient,
  type CaptureReplicaFailure,
  type ClientOptions,
} from '@/common/error-reporting/report-client';

export function iniciar(options: ClientOptions): CaptureReplicaFailure {
  const client = createReportClient(options, {
    proceso: 'principal',
    platform: 'node',
    contexts: {
      os: { name: os.type(), version: os.release() },
      runtime: { name: 'node', version: process.version },
    },
  });
  // The monitor only looks on: the process's own handlers decide what an error does to it.
  process.on('uncaughtExceptionMonitor', (error) => client.captureUncaught(error, 'uncaughtException'));
  process.on('unhandledRejection', (reason) => {
    // Alone, this listener would keep Node from ending the process as it otherwise does.
    if (process.listenerCount('unhandledRejection') === 1) throw reason;
    client.captureUncaught(reason, 'unhandledRejection');
  });
  return client.captureReplicaFailure;
}
