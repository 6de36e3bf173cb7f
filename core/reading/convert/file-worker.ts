import { answerRequests } from '../../kernel/helper-process'
import type { Request } from './in-background'
import { readers } from './readers'

/** A process that reads one file after another for `inBackground`. */
answerRequests(({ reader, file }: Request) => readers[reader](file))
