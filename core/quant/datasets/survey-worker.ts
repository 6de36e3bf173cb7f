/*
 * Answers calls for the survey tasks inside the helper process.
 */
import { answerTasks } from '../../kernel/helper-process'
import { surveyTasks } from './survey-tasks'

answerTasks(surveyTasks)
