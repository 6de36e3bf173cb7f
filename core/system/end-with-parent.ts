import { Worker } from 'node:worker_threads'

const WATCH = `
  const { workerData: parent } = require('node:worker_threads')
  setInterval(() => {
    if (process.ppid !== parent) process.kill(process.pid, 'SIGKILL')
  }, 2000)`

/**
 * Ends this process once the one that started it has gone. A thread of its own sees to it: work on
 * a large file leaves no moment in which the process itself would notice.
 */
export const endWithParent = (): void =>
  new Worker(WATCH, { eval: true, workerData: process.ppid }).unref()
