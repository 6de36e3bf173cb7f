/*
 * Answers the merge tasks that the helper process is sent.
 */
import { answerTasks } from '../../kernel/helper-process'
import { mergeTasks } from './merge-tasks'

answerTasks(mergeTasks)
