import { answerRequests } from '../../kernel/helper-process'
import { mergeTasks } from './merge-tasks'

answerRequests(mergeTasks)
