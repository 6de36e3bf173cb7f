import { answerRequests } from '../../kernel/helper-process'
import { surveyTasks } from './survey-tasks'

answerRequests(surveyTasks)
