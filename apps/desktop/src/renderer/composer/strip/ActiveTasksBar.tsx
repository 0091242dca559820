import { TaskActionMenu, type TaskActionMenuProps } from './TaskActionMenu.tsx';

interface ActiveTasksBarProps extends Omit<TaskActionMenuProps, 'task' | 'onKillTask'> {
  tasks: TaskActionMenuProps['task'][];
  onKillTask?: TaskActionMenuProps['onKillTask'];
}

const doNothing = () => {};

/** What the agent has running in the background. */
export function ActiveTasksBar({ tasks, onKillTask = doNothing, ...rest }: ActiveTasksBarProps) {
  return tasks.map((task) => <TaskActionMenu key={task.id} task={task} onKillTask={onKillTask} {...rest} />);
}
