/*
 * Brings the models of a transcription onto the disk through the store and reports one running
 * total for all of them. The batch goes through the models in turn, and each goes through the
 * single fetch, which turns a cancelled or failed download into an error that the job knows.
 */
import { formatBytes } from '../../core/base/text'
import { JobCancelledError } from '../../core/kernel/model/errors'
import { TranscriptionError } from '../../core/sessions/model/errors'
import type { TranscriptionContext } from '../../core/sessions/transcription/transcription-service'
import { DownloadError, type OnDownload } from '../download-file'
import type { ModelStore } from './model-store'
import type { Model } from './model-table'

/** Brings the models that are missing, one after the other, and shows how far it is. */
export async function fetchModels(
  models: ModelStore,
  needed: readonly Model[],
  context: TranscriptionContext,
): Promise<void> {
  const total = await models.missingBytes(needed)
  if (total > 0) context.log(`Downloading models (${formatBytes(total)}) to ${models.dir}`)
  // A report carries all the bytes its model has so far, so it replaces the earlier one; finished
  // models stay in the sum.
  const received = new Map<Model, number>()
  for (const model of needed)
    await fetchModel(models, model, context, (progress) => {
      received.set(model, progress.received)
      const sum = [...received.values()].reduce((all, bytes) => all + bytes)
      const bytes = `${formatBytes(sum)} of ${formatBytes(total)}`
      context.progress(sum / total, `Downloading the speech models, first time only: ${bytes}`)
    })
}

export async function fetchModel(
  models: ModelStore,
  model: Model,
  { signal }: TranscriptionContext,
  onProgress?: OnDownload,
): Promise<void> {
  try {
    await models.ensure(model, { signal, onProgress })
  } catch (problem) {
    // Asked first, so that a cancelled job is not mistaken for a missing model.
    if (signal.aborted) throw new JobCancelledError()
    if (problem instanceof DownloadError)
      throw new TranscriptionError('missing-model', problem.message)
    throw problem
  }
}
