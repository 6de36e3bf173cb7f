/*
 * Loading this module is enough to start answering tasks with the readers.
 */
import { answerTasks } from '../../kernel/helper-process'
import { readers } from './readers'

answerTasks(readers)
